"""Ten colours: a rainbow sneezes, and they fall on whoever stands below. Then they are caught as balloons."""
from book import *
from kit.words import COLOURS

book("The Rainbow Sneezes", "EarlyReading", "Tallowin", "Achoo! Red falls on the ladybird, and green on the frog. Catch the colours again!", kind="Toddler",
     pace=0.75)

LANDINGS = (("red", "lady-beetle", "garden", "Red falls on the ladybird."), ("orange", "fox", "forest", "Orange falls on the fox."),
            ("yellow", "front-facing-baby-chick", "farm", "Yellow falls on the chick."), ("green", "frog", "pond", "Green falls on the frog."),
            ("blue", "butterfly", "garden", "Blue falls on the butterfly."), ("purple", "grapes", "kitchen", "Purple falls on the grapes."),
            ("pink", "pig", "farm", "Pink falls into a puddle. Who was in it? The pig!"),
            ("brown", "bear", "forest", "All colours at once? “That makes brown,” says the bear."),
            ("white", "swan", "pond", "“Not on me!” says the swan. She stays white."),
            ("black", "black-cat", "night", "And at night, the cat is black."))
# Colour-blind children may confuse colours that are close to each other in this circle. So the wrong balloons
# in the game have colours that are at least four places away from the right one.
ROUND = "red brown green orange yellow white pink purple blue black".split()


def blot(colour, size=300):
    drops = ((0.5, 0.5, 0.3), (0.24, 0.36, 0.14), (0.76, 0.34, 0.16), (0.3, 0.76, 0.15), (0.74, 0.72, 0.13), (0.5, 0.14, 0.08))
    return art(size, size, "".join(f'<circle cx="{x * size:g}" cy="{y * size:g}" r="{r * size:g}" fill="{COLOURS[colour]}"/>' for x, y, r in drops))


def rainbow(y, sneezes=False):
    """A rainbow with a face, and with its feet in the clouds."""
    bands = "".join(f'<path d="M{512 - r} {y}A{r} {r} 0 0 1 {512 + r} {y}" fill="none" stroke="{COLOURS[colour]}" stroke-width="29"/>'
                    for r, colour in zip(range(330, 160, -28), ("red", "orange", "yellow", "green", "blue", "purple")))
    eyes = "".join(f'<path d="M{x - 18} {y - 262}q18 16 36 0" fill="none" stroke="#2b2420" stroke-width="7" stroke-linecap="round"/>' if sneezes
                   else f'<circle cx="{x}" cy="{y - 262}" r="13" fill="#2b2420"/><circle cx="{x + 4}" cy="{y - 267}" r="4" fill="#fff"/>' for x in (462, 562))
    mouth = f'<circle cx="512" cy="{y - 216}" r="15" fill="#7a2430"/>' if sneezes else (
        f'<path d="M488 {y - 226}q24 26 48 0" fill="none" stroke="#2b2420" stroke-width="7" stroke-linecap="round"/>')
    return bands + eyes + mouth + cloud(262, y, 260) + cloud(762, y, 260)


cover("meadow", rainbow(720), *(animal(who, 150 + 180 * i, 850, 160) for i, (_, who, *_) in enumerate(LANDINGS[:5])), middle=150)

page(whole("The rainbow has a cold. A… a… achoo!", "meadow", rainbow(690, sneezes=True),
           on("achoo", falls(art(50, 50, *(f'<circle cx="25" cy="25" r="22" fill="{colour}"/>' for colour in COLOURS.values())))),
           below=True))
frames = []
for colour, who, ground, text in LANDINGS:
    others = [ROUND[ROUND.index(colour) - step] for step in (4, 5, 6)]
    balloon = f'<path d="M248 340V450" stroke="#7a6a5c" stroke-width="4"/><ellipse cx="248" cy="230" rx="100" ry="120" fill="{COLOURS[colour]}"/>'
    puddle = ['<ellipse cx="248" cy="430" rx="190" ry="38" fill="#9a6b43"/><ellipse cx="248" cy="426" rx="160" ry="26" fill="#b98459"/>'] * (who == "pig")
    frames += [small(text, ground, *puddle, turns_into(blot(colour), moving(who, 250), 248, 330, 250, after=1), says=quoted(who, text)), small("", "meadow", balloon, finds_colour(colour, *others))]
for first in range(0, len(frames), 4):
    page(*frames[first:first + 4])
page(whole("“Bless you!” they all say. And the rainbow shines again.", "meadow", rainbow(580),
           *(animal(who, 130 + 185 * (i % 5), 620 + 115 * (i // 5), 110) for i, (_, who, *_) in enumerate(LANDINGS)), below=True,
           says={who: "Bless you!" for _, who, *_ in LANDINGS}))
