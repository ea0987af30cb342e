"""Odd one out, and it's always the elephant. Until the kite hangs in the thorns."""
from book import *

book("One of Them Can’t", "Puzzles", "Anna Sandholm", "Four friends on every page, and one of them can’t do it. Or can she?", pace=0.75)

PLACES = ((150, 690), (590, 690), (370, 850), (830, 850))


def asks(question, ground, *friends):
    """They tell when they are touched."""
    page(whole(question, ground, *(put(who, x, y, 240) for who, (x, y) in zip(friends, PLACES)),
               speaks(*((x, y, 215, 240, say("Oh dear. That's me." if who == "elephant" else "I can!")) for who, (x, y) in zip(friends, PLACES)))))


cover("meadow", stand("elephant", 512, 902, 430), put("butterfly", 230, 480, 130), stand("mouse", 830, 921, 130))

asks("Three of them can fly. Who can’t?", "meadow", "honeybee", "parrot", "butterfly", "elephant")
asks("Three of them can hide in a shoe. Who can’t?", "garden", "elephant", "mouse", "lady-beetle", "snail")
asks("Three of them can climb a tree. Who can’t?", "forest", "monkey", "cat", "elephant", "sloth")
page(whole("“I can’t do anything,” said the elephant.", "evening", put("elephant", 512, 740, 390), weeps((392, 690), (416, 690), 900, size=30)))
page(whole("Then the wind blew their kite into the thorns, high up. Who could reach it?", "desert", put("cactus", 680, 640, 560), put("kite", 700, 400, 150),
           put("mouse", 130, 920, 80), put("cat", 260, 880, 140), put("monkey", 430, 860, 160), on("Who", pops("question-mark", 300, 600, 150))))
page(whole("The elephant could! “Hurray!” they cried. And then she carried everybody home.", "evening", put("elephant", 480, 780, 400),
           put("kite", 210, 600, 140), put("monkey", 500, 560, 140), put("cat", 610, 590, 120), put("mouse", 410, 590, 70), put("snail", 690, 640, 70),
           bobs("butterfly", 800, 480, 80), behind=marimba("C4 G4 E4 G4", every=0.35)))
