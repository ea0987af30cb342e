"""Ten words to spell: the rooster asks the other animals of the farm who woke him."""
from book import *
from series.words import learn

book("Who Woke the Rooster?", "Language", "Tilda Moss", "Ten animals to spell. One of them was up before the rooster.", kind="Toddler", pace=0.75)

# Over the farm: night, and a moon in place of the sun.
DARK = box(0, 0, 1004, 1004, 0, "#1c2358", 'opacity=".5"') + put("full-moon", 502, 400, 124) + put("star", 150, 430, 34) + put("star", 330, 300, 26)

cover("farm", stand("rooster", 512, 862, 430), stand("alarm-clock", 800, 910, 170))

learn("farm",
      whole("The rooster wakes everybody. But who woke the rooster? Was it the…", "farm", animal("rooster", 512, 720, 380, mood="surprised"),
            on("who", pops("question-mark", 770, 520, 170)), says={"rooster": "Cock-a-doodle… who?"}),
      "cow", "pig", "duck", "horse", "goat",
      whole("“Not me!” they all say. “I was asleep!” So who was it?", "farm", put("horse", 500, 650, 230), put("cow", 160, 740, 260),
            put("pig", 390, 790, 180),
            put("duck", 650, 810, 140), put("goat", 860, 750, 220), put("rooster", 520, 900, 150), says={"rooster": "Was it you?",
                  "cow": "Moo! Not me!", "pig": "Oink! Not me!", "duck": "Quack! Not me!", "goat": "Maa! Not me!", "horse": "Neigh! Not me!"}),
      "dog", "cat", "mouse", "bee", "frog",
      whole("“It was me,” says the frog. “I had a bad dream.”", "farm", DARK, animal("frog", 450, 780, 320, "hold", mood="weeping"),
            put("rooster", 720, 760, 300),
            weeps((425, 690), (475, 690), 920, size=22), says={"frog": "I dreamed of a stork!", "rooster": "Oh, you poor frog."}),
      whole("So now the rooster sings him to sleep. Very, very quietly.", "farm", DARK, put("rooster", 730, 750, 310),
            friend("frog", 330, 930, 380, "sleep"),
            rises(notes(50), left=400, right=640), says={"rooster": "Cock-a-doodle-doo… sleep well!", "frog": "Zzz… ribbit!"}))
