"""Odd one out, and it's always the elephant. Until a tree lies in the way."""
from book import *

book("One of Them Can’t", "Puzzles", "Anna Sandholm", "Four friends on every page, and one of them can’t do it. Or can she?", pace=0.75)

PLACES = ((150, 690), (590, 690), (370, 850), (830, 850))


def asks(question, ground, *friends):
    """A page with a question and four friends, who answer it when they are touched."""
    page(whole(question, ground, *(put(who, x, y, 240) for who, (x, y) in zip(friends, PLACES)),
               speaks(*((x, y, 215, 240, say("Oh dear. That’s me." if who == "elephant" else "I can!")) for who, (x, y) in zip(friends, PLACES)))))


cover("meadow", stand("elephant", 512, 902, 430), put("butterfly", 230, 480, 130), stand("mouse", 830, 921, 130))

asks("Three of them can fly. Who can’t?", "meadow", "honeybee", "parrot", "butterfly", "elephant")
asks("Three of them can hide in a shoe. Who can’t?", "garden", "elephant", "mouse", "lady-beetle", "snail")
asks("Three of them can climb a tree. Who can’t?", "forest", "monkey", "cat", "elephant", "sloth")
page(whole("“I can’t do anything,” said the elephant.", "evening", animal("elephant", 512, 740, 390, mood="weeping"),
           weeps((392, 690), (416, 690), 900, size=30), says={"elephant": "I’m much too big."}))
page(whole("Then a tree fell across their way home. Three of them couldn’t lift it. Who could?", "forest", put("deciduous-tree", 470, 650, 620, turn=-84),
           put("mouse", 100, 910, 90), animal("cat", 250, 880, 150, mood="sad"), put("monkey", 440, 860, 170), animal("elephant", 780, 800, 330, mood="surprised"),
           speaks(*((x, 960 - high / 2, width, high, say(answer)) for x, width, high, answer in (
               (100, 120, 130, "I can’t!"), (250, 150, 170, "I can’t!"), (440, 180, 200, "I can’t!"), (780, 330, 320, "Oh! I can!"))))))
page(whole("The elephant could! “Hurray!” they cried. And then she carried everybody home.", "evening", put("elephant", 480, 780, 400),
           put("monkey", 442, 572, 130), put("cat", 528, 600, 104), put("mouse", 352, 598, 60), put("snail", 590, 698, 64),
           bobs("butterfly", 800, 480, 80), behind=marimba("C4 G4 E4 G4", every=0.35),
           says=dict.fromkeys(("monkey", "cat", "mouse"), "Hurray!") | {"elephant": "Hold on tight!", "snail": "So fast!"}))
