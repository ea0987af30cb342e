"""Draws borders for whole pages, and the picture on the covers of children's books."""
from kit import *

HERE = "creator/Common/Frames/"
SIDE = 1024


def ring(inset, width, colour, more=""):
    """Draws a band along all four edges. `inset` is the distance from the edges to the middle of the band."""
    return box(inset, inset, SIDE - 2 * inset, SIDE - 2 * inset, 26, "none", f'stroke="{colour}" stroke-width="{width}" {more}')


def border(name, *drawing):
    picture(f"{HERE}{name}.png", SIDE, SIDE, *drawing, scales=(1,))


def row(drawings, size=78, inset=54, count=12):
    """Places upright drawings along all four edges."""
    step = (SIDE - 2 * inset) / count
    places = [(inset + i * step, inset) for i in range(count)] + [(SIDE - inset, inset + i * step) for i in range(count)]
    places += [(SIDE - x, SIDE - y) for x, y in places]
    return "".join(put(drawings[i % len(drawings)], x, y, size) for i, (x, y) in enumerate(places))


# Each border has a name, the colour of its band, the colour of the lines on both sides of the band, and the
# drawings on the band.
for name, (colour, edge, drawings) in {
    "Animals": ("#f7dfae", "#b07a3c", "fox bear rabbit-face cat-face frog panda"),
    "Autumn": ("#ffe2b0", "#c2691d", "maple-leaf chestnut fallen-leaf brown-mushroom"),
    "Butterflies": ("#d8f3c9", "#4f9a3c", "butterfly lady-beetle blossom honeybee"),
    "Flowers": ("#c4ebb4", "#3f9140", "blossom tulip sunflower hibiscus"),
    "Fruit": ("#fff0c2", "#d98a12", "strawberry banana grapes red-apple tangerine pear"),
    "Hearts": ("#ffd6de", "#d6336c", "red-heart pink-heart yellow-heart"),
    "Music": ("#e3dcfa", "#6a3fa8", "musical-note violin musical-notes drum trumpet"),
    "Party": ("#fff0a8", "#e8590c", "balloon wrapped-gift party-popper cupcake"),
    "School": ("#d3ebfb", "#1c6bb5", "pencil books crayon backpack"),
    "Sea": ("#a8dcf5", "#1c6bb5", "tropical-fish spiral-shell octopus crab dolphin"),
    "Space": ("#25306b", "#8d9bea", "star rocket ringed-planet crescent-moon"),
    "Sweets": ("#ffe0ef", "#d6336c", "lollipop doughnut candy soft-ice-cream cookie"),
    "Winter": ("#dff1fb", "#59a5cf", "snowflake snowman scarf gloves"),
}.items():
    border(name, ring(54, 88, colour), ring(98, 6, edge), ring(12, 6, edge), row(drawings.split()))

border("Rainbow",
       *(ring(22 + i * 15, 16, colour) for i, colour in enumerate(("#e8503f", "#ff9d42", "#ffd23f", "#4caf50", "#2f8fe0",
                                                                   "#8a5cc7"))),
       *(put("cloud", x, y, 210) for x in (84, 940) for y in (90, 936)), put("sun-with-face", 84, 84, 96))
border("Film", ring(44, 76, "#2b2b33"), "".join(
    box(x - 13, y - 17, 26, 34, 7, "#ffffff") for i in range(17) for a in (44 + i * 58.5,)
    for x, y in ((a, 44), (a, 980), (44, a), (980, a))))
border("Gold", ring(46, 78, "#b9791a"), ring(38, 34, "#f2b632"), ring(32, 8, "#ffe08a"), ring(72, 14, "#ffd15c"),
       ring(84, 5, "#8a5510"),
       *(put("gem-stone", x, y, 76) for x in (54, 970) for y in (54, 970)))
border("Wood", ring(48, 80, "#9a5a26"), ring(30, 10, "#b8733a"), ring(54, 6, "#7d4419"), ring(72, 10, "#b8733a"),
       *(f'<circle cx="{x}" cy="{y}" r="15" fill="#e3e3e3" stroke="#6b6b6b" stroke-width="4"/><path d="M{x - 8} {y - 8}L{x + 8} {y + 8}" stroke="#6b6b6b" stroke-width="5"/>'
         for x in (50, 974) for y in (50, 974)))
border("Dots", ring(50, 82, "#ffffff"), ring(92, 6, INK), ring(12, 6, INK), "".join(
    f'<circle cx="{x}" cy="{y}" r="{19 if i % 2 else 13}" fill="{("#e8503f", "#ffb52e", "#4caf50", "#2f8fe0", "#8a5cc7")[i % 5]}"/>'
    for i in range(19) for a in (52 + i * 51.1,) for x, y in ((a, 52), (a, 972), (52, a), (972, a))))

# The app puts this picture on the cover of each book that a child makes.
picture("creator/Assets/CoverPage/Template1.png", SIDE, SIDE, sky(SIDE, SIDE, "#a9ddf6", "#d8f1fb", "#fff6dc"),
        cloud(210, 260, 260, 0.9), cloud(800, 200, 220, 0.9),
        hill([(0, 800), (300, 740), (700, 810), (1024, 750)], "#8ccf8c", SIDE),
        hill([(0, 900), (360, 850), (760, 900), (1024, 860)], "#5cb04d", SIDE), reader("fox", 380, 960, 210, BLUE),
        reader("rabbit-face", 650, 964, 200, YELLOW),
        box(10, 10, 1004, 1004, 0, "none", 'stroke="#ffffff" stroke-width="20"'), scales=(1,))
