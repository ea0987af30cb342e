"""Ten words to spell: the animals of a farm wake each other."""
from book import *
from series.words import learn

book("Who Woke the Rooster?", "Language", "Tilda Moss", "Ten animals to spell. One of them was up before the rooster.", kind="Toddler", pace=0.75)

cover("farm", stand("rooster", 512, 862, 430), stand("alarm-clock", 800, 910, 170))

learn("farm",
      ("The rooster wakes everybody. But who woke the rooster? Was it the…", animal("rooster", 512, 720, 380, mood="surprised"), on("who", pops("question-mark", 770, 520, 170))),
      "cow", "pig", "duck", "horse", "goat",
      ("“Not me!” they all say. “I was asleep!” So who was it?", put("cow", 160, 740, 260), put("pig", 390, 790, 180),
       put("duck", 650, 810, 140), put("goat", 860, 750, 220),
       put("rooster", 520, 900, 150)),
      "dog", "cat", "mouse", "bee", "frog",
      ("“It was me,” says the frog. “I had a bad dream.”", animal("frog", 450, 780, 320, "hold", mood="weeping"), put("rooster", 720, 760, 300),
       weeps((425, 690), (475, 690), 920, size=22)),
      ("So now the rooster sings him to sleep. Very, very quietly.", put("rooster", 730, 750, 310), friend("frog", 330, 930, 380, "sleep"), rises(notes(50), left=400, right=640)))
