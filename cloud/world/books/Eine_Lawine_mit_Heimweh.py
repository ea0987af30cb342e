"""German jokes."""
from book import *
from series.guesses import asks

book("Eine Lawine mit Heimweh", "Jokes", "Benny Quill", "Sechs Scherzfragen für lange Autofahrten.", language="de")

cover("mountains", put("snow-capped-mountain", 512, 640, 470), stand("snowman", 700, 908, 230))

asks("Was ist orange|orangsch und geht über die Berge?", "mountains", "orange-circle",
     "Eine Wanderine!", put("tangerine", 450, 700, 360), put("hiking-boot", 380, 900, 130, flip=True), put("hiking-boot", 540, 900, 130, flip=True),
     put("backpack", 690, 700, 190))
asks("Was ist weiß und rollt den Berg hinauf?", "snow", "white-circle",
     "Eine Lawine mit Heimweh!", put("snow-capped-mountain", 700, 560, 420),
     grows(art(300, 300, '<circle cx="150" cy="150" r="130" fill="#fff" stroke="#cfe0ec" stroke-width="8"/>'), (150, 880), (560, 620), size=300, times=0.5,
           seconds=4), falls("snowflake", 36))
asks("Was ist braun, klebrig|kleebrig und läuft durch die Wüste?|Wühste?", "desert", "brown-circle",
     "Ein Karamell!", put("camel", 450, 700, 430), put("candy", 760, 830, 170))
asks("Welcher Hahn kräht nicht?", "farm", "rooster",
     "Der Wasserhahn!", put("potable-water", 512, 640, 330), weeps((430, 800), (590, 800), 960, size=40))
asks("Wie nennt man einen Bumerang, der nicht zurückkommt?", "meadow", "boomerang",
     "Stock.", friend("dog-face", 330, 950, 380, "hold"), put("wood", 720, 870, 200))
asks("Was sagt der große Stift zum kleinen Stift?", "classroom", "pencil",
     "„Wachs|Wacks mal, Stift!“", put("pencil", 330, 680, 420), put("crayon", 720, 850, 180))

page(whole("Jetzt bist du dran! Welchen Witz kennst du?", "mountains", put("tangerine", 200, 850, 180), put("camel", 470, 800, 290),
           put("rooster", 780, 820, 230)))
