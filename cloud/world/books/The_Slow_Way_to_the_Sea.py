"""A narrated book with animated pictures: a snail wants to see the sea."""
from book import *

book("The Slow Way to the Sea", "AnimalTales", "Tilda Moss",
     "Milo is a snail, and the sea is far away. How will he ever get there? One flower at a time.", featured=True)

EVENING = box(0, 0, 1004, 1004, 0, "#f0714a", 'opacity=".3"')  # the light of the low sun, drawn over a place

cover("beach", stand("snail", 400, 935, 330, flip=True), stand("crab", 820, 920, 150), colour="#1c6bb5")

page(whole(
    "Milo the snail lived in a green meadow. Every evening the wind told him about the sea.",
    "meadow", EVENING, put("snail", 430, 800, 260, flip=True), bobs("butterfly", 680, 620, 80, by=30, seconds=1.2),
    on("wind", blows("leaf-fluttering-in-wind", 110)),
    behind=air(), says={"snail": "The sea! Have you seen it?"}))

page(
    wide("“I will go and see it,” said Milo. And off he went, as fast as he could.",
         "meadow", friend("hamster", 110, 470, 180, "wave"), friend("mouse-face", 230, 480, 140, "wave", shirt="#ffc93c"),
         walks("snail", "crawl", (350, 470), (820, 470), seconds=16, scale=0.6), says={"hamster": "Goodbye, Milo!", "mouse": "Write to us!"}),
    small("That was not very fast.",
          "meadow", put("snail", 250, 385, 150, flip=True),
          on("fast", pops("sweat-droplets", 130, 330, 60)), says={"snail": "One flower at a time."}),
    small("“The sea is far,” said a frog. “You will never get there!”",
          "pond", friend("frog", 250, 470, 230, "point", mood="surprised"), says={"frog": "Never, never, never!"}))

page(
    wide("A rabbit ran by. “Too slow!” he laughed, and was gone.",
         "farm", put("snail", 180, 410, 110, flip=True),
         on("ran", glides(art(230, 230, friend("rabbit-face", 115, 225, 220, "walk")), (-120, 360), (1150, 360), seconds=1.6)),
         says={"snail": "I’m nearly running!"}),
    small("Milo smelled a flower. Then he smelled the next one.",
          "meadow", put("snail", 180, 400, 130, flip=True), put("sunflower", 380, 360, 200),
          bobs("honeybee", 400, 230, 60, by=14), says={"snail": "Mmm, that smells good!"}),
    small("He ate a strawberry as big as his house.",
          "forest", put("snail", 160, 405, 130, flip=True),
          on("strawberry", pops("strawberry", 350, 385, 160, sound=bells("E5 G5 C6"))), says={"snail": "Strawberry! Yum!"}))

page(whole(
    "At night Milo pulled his house over his head. One by one the stars came out.",
    "night", snail_shell(500, 860, 170),
    on("One", shines(250, 420)), behind=air(softness=0.02), says={"snail": "Good night, stars."}))

page(
    small("It rained. “Good!” said Milo. “Wet paths are quick paths.”",
          "forest", put("snail", 250, 400, 140, flip=True),
          falls("droplet", 30), says={"snail": "Whee! It’s slippery!"}),
    small("Under a mushroom sat the rabbit. “I ran too fast,” he said. “Now I am tired.”",
          "forest", put("mushroom", 330, 330, 260), friend("rabbit-face", 210, 480, 170, "sit", mood="sad"), below=False,
          says={"rabbit": "I’m so tired!"}),
    wide("“Come with me,” said Milo. “We will go slowly, and you can tell me a story.”",
         "evening", friend("rabbit-face", 360, 470, 230, "walk"), put("snail", 560, 420, 110, flip=True),
         says={"rabbit": "Once upon a time…", "snail": "Come along!"}))

page(whole(
    "And then, one morning, there it was: blue, and wide, and full of light.",
    "beach", put("snail", 300, 890, 150, flip=True), friend("rabbit-face", 480, 950, 260, "cheer"),
    on("light", shines(700, 560)), bobs("sailboat", 560, 590, 130, by=8, seconds=1.4),
    behind=air(softness=0.08, swell=0.6), says={"snail": "It’s so big!", "rabbit": "The sea!"}))

page(
    wide("“You came all this way?” said the crab. “Then you must dance with us!”",
         "beach", put("snail", 170, 420, 110, flip=True),
         walks("crab", "walk", (380, 450), (760, 450), seconds=5, scale=0.6, back=True), says={"snail": "Hello, crab!"}),
    small("So they danced, the crab and the rabbit,",
          "beach", friend("rabbit-face", 330, 480, 230, "jump"), rocks("crab", 140, 420, 130), behind=marimba("C5 E5 G5 E5 F5 A5 G5 E5", every=0.25),
          says={"rabbit": "Hop, hop, hop!"}),
    small("and a snail who was not slow at all.",
          "beach", put("crab", 110, 440, 90), put("crab", 390, 440, 90),
          walks("snail", "happy", (250, 470), (250, 470), scale=0.55), behind=marimba("C5 E5 G5 E5 F5 A5 G5 E5", every=0.25)))

page(whole(
    "“Was it far?” asked the crab. “I don’t know,” said Milo. “I was looking at the flowers.”",
    "beach", EVENING, friend("rabbit-face", 190, 940, 270, "sit"), put("snail", 430, 880, 190, flip=True),
    put("crab", 690, 890, 140), put("hibiscus", 550, 930, 70),
    on("flowers", falls("cherry-blossom blossom", 50)), says={"crab": "Was it far?", "rabbit": "Slow is nice.", "snail": "What a lovely way!"}))
