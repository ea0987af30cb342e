"""An ant crosses the kitchen, which is as large as a country."""
from book import *

book("Expedition to the Kitchen", "Action/Adventure", "Jonas Weller", "Fizz is the smallest ant in the house, and tonight she climbs Mount Bread.")


def table(*things):
    """The background of a frame: the kitchen table by moonlight, with `things` on it."""
    return "".join((box(0, 0, 1004, 497, 0, "#a5a3cc"), box(0, 360, 1004, 137, 0, "#b98a68"), box(0, 360, 1004, 10, 0, "#946a4c"), *things))


# Drawn over a kitchen to show it at night.
DARK = (box(0, 0, 1004, 1004, 0, "#1c2358", 'opacity=".42"') + box(110, 291, 261, 201, 0, "#1b2560") + put("crescent-moon", 310, 350, 66) + put("star", 165, 340, 24)
        + box(235, 291, 12, 201, 0, "#c3c5dd") + box(110, 385, 261, 12, 0, "#c3c5dd"))
FRIDGE = (box(840, 330, 200, 610, 18, "#e6eef2") + box(862, 354, 180, 562, 8, "#fff8d0") + "".join(box(862, y, 180, 8, 0, "#c9dbe2") for y in (520, 680, 800))
          + put("glass-of-milk", 930, 460, 110) + put("cheese-wedge", 930, 632, 100) + put("red-apple", 925, 760, 80)
          + '<path d="M862 354L360 500V960L862 916Z" fill="#fff3b0" opacity=".3"/>')

CLIMBER = art(60, 60, put("ant", 30, 30, 60, flip=True))

cover("kitchen", put("bread", 512, 690, 470), put("ant", 560, 430, 120), put("triangular-flag", 660, 390, 130))

page(whole("Fizz was the smallest ant in the house, and the bravest. “Tonight,” she said, “I will climb Mount Bread.”",
           "kitchen", DARK, put("bread", 760, 510, 140), put("ant", 300, 880, 190, flip=True), put("backpack", 250, 830, 80),
           says={"ant": "I’m not small. I’m far away!"}))
page(
    wide("First she crossed the Great White Lake. It was made of milk, and her boat was a spoon.",
         table('<ellipse cx="500" cy="430" rx="460" ry="56" fill="#fff"/>', put("glass-of-milk", 890, 320, 170, turn=-80)),
         glides(art(240, 150, put("spoon", 120, 100, 190, turn=-45) + put("ant", 120, 58, 90, flip=True)), (200, 395), (720, 395), seconds=7),
         says={"ant": "Row, row, row!"}),
    small("She climbed the Red Hill, which was an apple.", table(put("red-apple", 250, 320, 250)),
          replays("Move", CLIMBER, 110, 390, (250, 200), seconds=4), says={"ant": "Up I go!"}),
    small("She slid down the Yellow Slide, which was a banana.", table(put("banana", 250, 330, 250)),
          replays("Move", CLIMBER, 270, 200, (330, 430), seconds=1.5, after=2), says={"ant": "Whee!"}))
page(
    wide("Then something growled behind her. It was huge, and it had whiskers.",
         table(put("ant", 760, 420, 80, flip=True)),
         grows(art(310, 240, head("cat-face", 155, 155, 310, "cross")), (260, 324), (260, 240), size=310, times=3.33, seconds=3),
         says={"ant": "Who is there?", "cat": "Grrr!|Gurr!"}),
    wide("“Shh!” said Fizz. “I’m on an expedition.” “Oh, sorry,” said the cat.",
         table(f'<svg x="105" y="120" width="310" height="240">{head("cat-face", 155, 155, 310, "surprised")}</svg>', put("ant", 640, 420, 80)),
         on("sorry", pops("speech-balloon", 460, 210, 90)), says={"cat": "Meow? Sorry!", "ant": "Shh!"}))
page(whole("And there it was: Mount Bread! On the very top lay a crumb of cake, and it shone in the light of the fridge.",
           "kitchen", DARK, FRIDGE, put("bread", 482, 740, 460), put("shortcake", 540, 528, 90), shines(540, 520),
           put("ant", 300, 600, 80, flip=True, turn=-30), says={"ant": "I can see it!"}))
page(whole("She carried it home, and her whole family ate cake for a week.",
           "meadow", put("shortcake", 512, 690, 260), *(put("ant", x, y, 100, flip=x < 512) for x, y in (
               (180, 760), (300, 860), (430, 900), (590, 900), (730, 860), (850, 760))), behind=marimba("C5 E5 G5 E5 F5 A5 G5 E5", every=0.25),
           says={"ant": ["Cake for everybody!", "Yum!", "Six legs, one cake!", "Yum, yum!", "More, please!", "Delicious!"]}))
page(whole("“What is it like out there?” they asked. “Big,” said Fizz. “But I’m bigger.”",
           "meadow", grows("ant", (512, 820), (512, 700), size=380, times=4, seconds=2.5, after=4), put("triangular-flag", 200, 820, 130),
           says={"ant": "I’m bigger!"}))
