"""Jokes for breakfast."""
from book import *
from series.guesses import asks

book("Why Did the Banana Go to the Doctor?", "Jokes", "Benny Quill", "Seven jokes that are best told with a full mouth. (No, they aren’t.)", featured=True)

cover("kitchen", put("banana", 420, 660, 420, turn=-8), put("stethoscope", 700, 720, 260))

asks("Why did the banana go to the doctor?", "kitchen", "banana",
     "Because it wasn’t peeling well!", table(350, 808, 440), put("banana", 360, 690, 330, turn=-80), friend("woman-medium-skin-tone", 740, 950, 470, "point", flip=True, shirt="#ffffff", trousers="#5a8fb5"),
     put("stethoscope", 742, 795, 110),
     on("peeling", pops("adhesive-bandage", 340, 660, 110)))
asks("What do you call a bear without any teeth?", "forest", "bear",
     "A gummy bear!", friend("bear", 512, 950, 560, "jump", shirt=RED), falls("candy", 50))
asks("Why do bees hum?", "garden", "honeybee",
     "Because they don’t know the words!", bobs("honeybee", 400, 620, 240, by=20, seconds=0.4), rises(notes(60), left=560, right=900),
     behind=marimba("C5 C5 D5 E5 D5 C5 D5 G4", every=0.22))
asks("What has four wheels and flies?", "town", "flushed-face",
     "A rubbish truck!", put("delivery-truck", 480, 780, 420), bobs("fly", 330, 560, 90, by=30, seconds=0.3), flashes("fly", 650, 530, 80, times=60, every=0.4))
asks("What did the little corn say to its mother?", "farm", "ear-of-corn",
     "“Where is Pop corn?”", put("ear-of-corn", 300, 730, 330), put("ear-of-corn", 660, 800, 190), on("Pop", pops("popcorn", 800, 560, 190)))
asks("What do sea monsters eat?", "sea", "octopus",
     "Fish and ships!", put("octopus", 360, 700, 380), visits("ship", (800, 640), (480, 700), 240, seconds=2), put("fish", 760, 880, 130))
asks("Knock, knock! Who’s there? Lettuce. Lettuce who?", "snow", "house",
     "Lettuce in! It’s cold out here.", put("house", 320, 640, 420), put("leafy-green", 690, 780, 270), falls("snowflake", 40))

page(whole("And now it’s your turn. Tell us a joke!", "meadow", friend("bear", 230, 930, 360, "sit", shirt=RED), put("banana", 500, 830, 220),
           put("octopus", 760, 800, 260), put("honeybee", 540, 560, 110)))
