"""A search through the whole house."""
from book import *
from kit.places import pane

book("Grandpa’s Glasses", "HumorTales", "Benny Quill", "Grandpa’s glasses are gone. They are not in the teapot. They are not with the snail, either.")


def grandpa(x, y, size, does="stand", glasses_on_head=True, mood=""):
    """His glasses are on his head, or on his nose if `glasses_on_head` is False."""
    glasses = put("glasses", x, y - 0.93 * size, 0.34 * size) if glasses_on_head else put("glasses", x, y - 0.585 * size, 0.36 * size)
    return friend("old-man-medium-light-skin-tone", x, y, size, does, shirt=GREEN, trousers="#6b4a2f", mood=mood) + glasses


def me(x, y, size, does="stand", mood=""):
    return friend("girl-medium-light-skin-tone", x, y, size, does, shirt=YELLOW, trousers=BLUE, mood=mood)


# The background "nursery" shows the night in its window. This view by day is drawn over it.
DAY = f'<g transform="scale(.497)">{pane(90, 300, 250, 250, sky(250, 250), hill([(0, 190), (120, 166), (250, 196)], "#74c163", 260))}</g>'

cover("bedroom", grandpa(450, 930, 540, "wave"))

page(whole("“Where are my glasses?” asked Grandpa.", "kitchen", grandpa(512, 940, 460, "hold", mood="surprised"),
           says={"old-man": "I can’t see a thing!"}))
page(
    small("They were not in the teapot. But there was a biscuit in it.", "kitchen", put("teapot", 250, 350, 240), on("biscuit", pops("cookie", 250, 220, 90))),
    small("They were not under the bed. But the cat was.", "nursery", DAY,
          box(96, 390, 14, 84, 4, "#8a4b33") + box(390, 390, 14, 84, 4, "#8a4b33") + put("bed", 250, 245, 330), on("cat", pops("cat", 262, 432, 96)),
          says={"cat": "Meow! My bed!"}),
    wide("They were not in the garden. But there was a snail, and it hadn’t seen them either.", "garden", grandpa(200, 480, 220, "point"),
         glides(art(120, 120, put("snail", 60, 60, 120, flip=True)), (600, 425), (800, 425), seconds=4),
         says={"old-man": "Not behind the flowers!", "snail": "I have seen nothing!"}))
page(
    wide("Grandma looked. I looked. The cat looked too, but only at the biscuit.", "kitchen", friend("old-woman-medium-light-skin-tone", 200, 480, 230, "point",
                                                                                                 shirt="#cf7a9b", trousers="#8d5a70"),
         me(420, 480, 190, "hold"), put("cat", 640, 400, 150, flip=True), put("cookie", 810, 430, 80),
         says={"old-woman": "Have you looked under the cat?", "girl": "Not here!", "cat": "Is that your biscuit?"}),
    wide("“I can’t read|reed without them,” said Grandpa sadly. “And it’s time for our story.”", "bedroom",
         grandpa(400, 480, 240, "hold", mood="sad"), put("orange-book", 620, 410, 110), says={"old-man": "I can’t read|reed a word!"}))
page(whole("I looked at Grandpa. I looked again. “Grandpa,” I said, “what’s that on your head?”", "bedroom", grandpa(640, 960, 520, mood="sad"), me(260, 960, 330, "point", "surprised"),
           on("head", shines(640, 480)), says={"old-man": "Why are you looking at me?", "girl": "Up there, Grandpa!"}))
page(whole("“Hair?” asked Grandpa.", "bedroom", grandpa(512, 1250, 1000, mood="surprised"), says={"old-man": "Hair? A little."}))
page(whole("Then he read me a story. He held the book upside down, and it was the best one ever.", "bedroom", grandpa(600, 960, 460, "sit", glasses_on_head=False),
           me(310, 960, 320, "sit"), put("open-book", 600, 850, 200, turn=180), says={"old-man": "Once upon a time…", "girl": "Read it again!"}))
