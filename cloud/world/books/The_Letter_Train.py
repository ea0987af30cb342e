"""Letters A to Z to write: each lets one more passenger get on."""
from kit.words import ALPHABET, WORDS

from book import *

book("The Letter Train", "Language", "Edda Birk", "Write the letters from A to Z, and everybody can get on: the ant, the bear… no, wait. The apple, the ball, the cat!",
     kind="Toddler", pace=0.75)

COACHES = ("#ffd9d2", "#fff3b8", "#dff2c4", "#cfe8fb", "#ffe1bd", "#e6d6f5")
ON_THE_WAY = {"d": "The cat won’t sit beside the dog.", "h": "The goat looks at the hat. “Don’t you dare!”",
              "l": "The lion wants the window seat. Nobody says no.", "p": "The owl wants to sleep. The pig wants to sing.",
              "t": "The tree won’t fit in. It can stand on the roof.", "x": "The whale needs a bigger ticket."}


def carriages(last, y=800):
    """The engine, and the last passengers who got on."""
    names = [ALPHABET[letter] for letter in "abcdefghijklmnopqrstuvwxyz"[:last]][-3:]
    return put("locomotive", 860, y, 240, flip=True) + "".join(
        put(WORDS[name], 640 - 225 * i, y - (120 if name == "tree" else 78), 130) + put("railway-car", 640 - 225 * i, y, 235) for i, name in enumerate(reversed(names)))


cover("meadow", carriages(3))

page(whole("The letter train is waiting. Write a letter, and somebody gets on!", "meadow", carriages(0)))
for number, letter in enumerate(ALPHABET, 1):
    ground = box(0, 0, 1004, 1004, 0, COACHES[number % 6])
    page(whole("", ground, writes(letter.upper(), f"{letter.upper()}, {ALPHABET[letter]}", on="meadow")))
    if letter in ON_THE_WAY:
        page(whole(ON_THE_WAY[letter], "meadow", carriages(number), behind=marimba("C4 G4 C4 G4", every=0.3)))
page(whole("All aboard? Then off we go! “Where to?” asks the zebra.", "evening",
           glides(art(600, 200, f'<g transform="scale(.6) translate(0 -600)">{carriages(26)}</g>'), (310, 850), (690, 850), seconds=5),
           behind=marimba("C4 G4 C4 G4", every=0.3)))
