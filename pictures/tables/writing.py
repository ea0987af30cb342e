"""Draws the letters, shapes and objects that children trace with a finger, and the slate with its tools.

There is also a trace test, in which a child traces a letter from star to star. The letter has a mask, such as
big/A_mask.png, which hides all paint outside of the letter. `stars` in kit/writing.py returns the positions
of the stars."""
import math

from kit import *
from kit.places import place
from kit.words import ALPHABET, WORDS
from kit.writing import HEIGHT, KINDS, WIDTH, along, left_of, line_of

HERE = "Reader/sketch_kit/"


def trace(strokes, scale, top, wide):
    """Draws a pale path with a dotted line. Each stroke starts at its number or dot, and an arrow shows its
    direction."""
    left = left_of(strokes, scale)
    if left + min(x for stroke in strokes for x, _ in line_of(stroke)) * scale < wide / 2 + 2.5:
        raise ValueError(f"{strokes[0]} is wider than its picture")
    path, line = "".join(strokes), 'fill="none" stroke-linecap="round" stroke-linejoin="round"'
    drawing = (f'<path d="{path}" {line} stroke="#86a9c9" stroke-width="{(wide + 5) / scale:g}"/>'
               f'<path d="{path}" {line} stroke="#d8e8f6" stroke-width="{wide / scale:g}"/>'
               f'<path d="{path}" {line} stroke="#4d7da8" stroke-width="{4 / scale:g}" stroke-dasharray="0.1 {11 / scale:g}"/>')
    arrows, starts = "", []
    radius = min(11, wide * 0.34)
    for stroke in strokes:
        places = line_of(stroke)
        # The number or dot of an earlier stroke may cover the start of this stroke. Then this stroke's number
        # or dot moves along the stroke. `near` is its distance from the start.
        near = 0
        while any(math.dist(along(places, near)[:2], other) * scale < 2 * radius + 1 for other in starts) and near < 40:
            near += 1
        starts.append(along(places, near)[:2])
        x, y, turn = along(places, near + 16)
        if sum(map(math.dist, places, places[1:])) > near + 24:
            arrows += (f'<path transform="translate({x * scale:.1f} {y * scale:.1f}) rotate({turn:.0f})" d="M-7 -9L9 0L-7 9Z" '
                       f'fill="{GREEN}" stroke="#fff" stroke-width="3" stroke-linejoin="round"/>')
    marks = arrows + "".join(
        f'<circle cx="{x * scale:.1f}" cy="{y * scale:.1f}" r="{radius:g}" fill="{GREEN}"/>'
        + (write([str(number)], x * scale, y * scale, 17, "#ffffff") if len(strokes) > 1 and radius > 10 else "")
        for number, (x, y) in enumerate(starts, 1))
    return f'<g transform="translate({left:g} {top:g})"><g transform="scale({scale})">{drawing}</g>{marks}</g>'


def mask(strokes, scale, top, wide):
    return (box(0, 0, WIDTH, HEIGHT, 0, "#000")
            + f'<path transform="translate({left_of(strokes, scale):g} {top}) scale({scale})" '
            f'd="{"".join(strokes)}" fill="none" stroke="#fff" stroke-width="{(wide + 5) / scale:g}" stroke-linecap="round" '
            f'stroke-linejoin="round"/>')


def heap(drawing, count):
    """Puts this number of equal drawings into a square of 260 units."""
    columns = 1 if count == 1 else 2 if count < 5 else 3
    size = 250 / max(columns, -(-count // columns))
    rows = [range(count)[i:i + columns] for i in range(0, count, columns)]
    return "".join(put(drawing, 130 + (i - (len(row) - 1) / 2) * size, 130 + (j - (len(rows) - 1) / 2) * size, size * 0.9)
                   for j, row in enumerate(rows) for i in range(len(row)))


THINGS = {
    "circle": "soccer-ball", "square": "window", "triangle": "pizza", "rectangle": "television", "diamond": "kite",
    "oval": "egg",
    "heart": "red-heart", "star": "star", "waves": "water-wave", "zigzag": "high-voltage", "bumps": "two-hump-camel",
    "castle": "castle",
    "rain": "cloud-with-rain", "spiral": "snail", "house": "house", "boat": "sailboat", "fish": "tropical-fish",
    "apple": "red-apple",
    "flower": "hibiscus", "kite": "kite"}

for kind, (table, *how) in KINDS.items():
    for name, strokes in table.items():
        picture(f"{HERE}{kind}/{name}.png", WIDTH, HEIGHT, trace(strokes, *how))
        if kind not in ("patterns", "object"):
            picture(f"{HERE}{kind}/{name}_mask.png", WIDTH, HEIGHT, mask(strokes, *how), scales=(1,))
        thing = (heap("red-apple", int(name)) if name > "0" else put("basket", 130, 130, 240)) if kind == "number" else put(
            WORDS[ALPHABET[name.lower()]] if kind in ("big", "small") else THINGS[name], 130, 130, 250)
        picture(f"{HERE}{kind}/{name}_pic.png", 260, 260, thing)

# ---- The slate and its tools ----

# The app shows what the child traces in the middle of this slate.
picture(HERE + "slate.png", 580, 600, box(4, 8, 574, 592, 40, "#3a2610", 'opacity=".3"'), box(0, 0, 576, 594, 40, "#b9783c"),
        box(0, 0, 576, 588, 40, "#d9965a"), box(20, 20, 536, 548, 26, "#8a5a2b"), box(24, 24, 528, 540, 24, PAPER))

# Small letters are on these four lines.
_, scale, top, _ = KINDS["small"]
stretched(HERE + "small/4lines.png", 430, 400, 0.6, 1.1,
          *(f'<path d="M0 {y}H430" stroke="{colour}" stroke-width="5"/>' for y, colour in (
              (342 - HEIGHT / 2 + top + line * scale - 340 + 200, colour) for line, colour in (
                  (0, "#5b9bd5"), (50, "#e2554a"), (100, "#e2554a"), (145, "#5b9bd5")))))


def robot(path, body, light, crown):
    """Draws a robot, which is on the right of the slate. In the frame on the robot's belly, the app shows a
    picture, with its centre at (819, 467), and its word, with its centre at (819, 602)."""
    dark = mix(body, "#1d1030", 0.3)
    stretched(
        path, 520, 540, 0.8, 0.8, '<g transform="translate(-474 -160)">',
        f'<path d="M690 420Q640 400 640 350" fill="none" stroke="{dark}" stroke-width="26" stroke-linecap="round"/>',
        box(790, 330, 58, 40, 8, dark), box(664, 352, 310, 318, 40, dark), box(664, 352, 310, 308, 40, body),
        box(684, 372, 270, 268, 26, dark), box(688, 376, 262, 260, 23, "#fffdf4"),
        crown, box(700, 232, 22, 50, 10, dark), box(916, 232, 22, 50, 10, dark), box(716, 196, 206, 140, 44, dark),
        box(716, 196, 206, 132, 44, body), box(738, 216, 162, 92, 30, "#22304a"),
        f'<circle cx="784" cy="252" r="17" fill="{light}"/><circle cx="854" cy="252" r="17" fill="{light}"/>',
        '<circle cx="789" cy="247" r="6" fill="#fff"/><circle cx="859" cy="247" r="6" fill="#fff"/>',
        f'<path d="M794 282Q819 302 844 282" fill="none" stroke="{light}" stroke-width="7" stroke-linecap="round"/></g>')


robot(HERE + "robo.png", "#58b5e0", "#9ff0c8",
      '<path d="M819 200V176" stroke="#2d6f96" stroke-width="8"/><circle cx="819" cy="174" r="13" fill="#ffc93c"/>')
robot(HERE + "robo2.png", "#f2a03d", "#ffe27a", '<path d="M819 192L776 166V206ZM819 192L862 166V206Z" fill="#e2554a"/>')


def slate_tool(path, *drawing):
    """Draws a button for the slate. It also has to look right when it is narrower, because the app shows two
    of these buttons at 0.8 times their width."""
    picture(path, 106, 96, '<g transform="scale(.8)">', *drawing, "</g>")


slate_tool(HERE + "eraser.png", key(132, 120, PLAIN, 34), put("eraser", 66, 56, 86))
slate_tool(HERE + "clear_button.png", key(132, 120, STOP, 34), put("ph:trash-fill", 66, 56, 74, "#ffffff"))
# This button is white, because the app gives it the colour of the pen.
slate_tool(HERE + "color.png", '<path d="M66 8C104 8 126 32 126 58C126 82 106 84 94 84C82 84 84 96 82 104C80 112 72 114 62 '
                               '113C28 110 6 88 6 60C6 30 32 8 66 8Z" '
           'fill="#fff" stroke="#47301c" stroke-width="7"/>',
           *(f'<circle cx="{x}" cy="{y}" r="{r}" fill="#47301c"/>' for x, y,
             r in ((36, 56, 8), (54, 32, 8), (84, 32, 8), (102, 56, 8), (56, 88, 11))))

# ---- The trace test ----

# The app shows the letter on the sheet of paper, with its centre at (412, 342), and a picture of its word in
# the white frame.
picture(HERE + "learn_trace/learn_tracebg.png", 1024, 684, place("meadow", 1024, 684),
        # The sheet is on a clipboard. A pencil has just drawn the wavy line at the bottom of the sheet.
        box(176, 66, 480, 568, 30, "#3a2610", 'opacity=".25"'), box(172, 58, 480, 568, 30, "#c98a4b"), box(172, 58, 480, 560, 30, "#e3a86a"),
        box(192, 92, 440, 508, 14, "#3a2610", 'opacity=".18"'), box(190, 88, 440, 508, 14, "#fffdf4"),
        *(f'<path d="M206 {y}H614" stroke="#dbeaf5" stroke-width="3"/>' for y in range(130, 540, 46)),
        box(332, 48, 160, 44, 14, "#5d7183"), box(332, 48, 160, 38, 14, "#8ba0b2"), box(384, 34, 56, 30, 12, "#8ba0b2"),
        '<path d="M220 566q15 -22 30 0t30 0t30 0t30 0t30 0t30 0t30 0t30 0t30 0t20 0" fill="none" stroke="#ff9f6b" stroke-width="7" stroke-linecap="round"/>',
        put("pencil", 556, 546, 62),
        box(664 + 6, 196, 276, 276, 30, "#3a2610", 'opacity=".2"'), box(664 + 2, 189, 276, 276, 30, "#d9965a"),
        box(680, 203, 248, 248, 20, "#ffffff"),
        reader("bear", 88, 650, 120, BLUE), reader("rabbit-face", 800, 652, 120, YELLOW), stand("hatching-chick", 900, 656, 60))

# These are examples for "CoordinatesGenerator", the tool with which authors record the positions of the stars
# for a trace test.
for letter in "Aa":
    kind = "big" if letter == "A" else "small"
    table, *how = KINDS[kind]
    picture(f"test/{letter}.png", WIDTH, HEIGHT, trace(table[letter], *how))
    picture(f"test/{letter}_mask.png", WIDTH, HEIGHT, mask(table[letter], *how), scales=(1,))
picture("test/test_pic.png", 260, 260, put("red-apple", 130, 130, 250))
