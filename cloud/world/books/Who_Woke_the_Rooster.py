"""Ten words to spell: the animals of a farm wake each other."""
from book import *
from series.words import learn

book("Who Woke the Rooster?", "Language", "Tilda Moss", "Ten animals to spell. One of them was up before the rooster.", kind="Toddler", pace=0.75)

cover("farm", stand("rooster", 512, 862, 430), stand("alarm-clock", 800, 910, 170))

learn("farm",
      ("The rooster wakes everybody. But who woke the rooster? Was it the…", put("rooster", 512, 720, 380), on("who", pops("question-mark", 770, 520, 170))),
      "cow", "pig", "duck", "horse", "goat",
      ("“Not me!” they all say. “I was asleep!” So who was it?", put("cow", 200, 620, 260), put("pig", 480, 650, 200), put("duck", 700, 690, 160), put("goat", 860, 570, 220),
       put("rooster", 512, 880, 190)),
      "dog", "cat", "mouse", "bee", "frog",
      ("“It was me,” says the frog. “I had a bad dream.”", put("frog", 350, 760, 260), put("rooster", 720, 700, 300), weeps((300, 720), (390, 720), 900, size=26)),
      ("So now the rooster sings him to sleep. Very, very quietly.", put("rooster", 640, 680, 320), put("frog", 330, 820, 220), rises("musical-note", 50, left=400, right=640),
       bobs("zzz", 300, 620, 110, by=10)))
