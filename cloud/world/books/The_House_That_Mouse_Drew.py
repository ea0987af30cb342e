"""Shapes and patterns: a mouse draws herself a house, stroke by stroke, and moves in."""
from book import *
from kit.writing import PATTERNS, SHAPES
from series.letters import sheet

book("The House That Mouse Drew", "EarlyReading", "Tallowin", "A square, a triangle, a circle: draw a house together with the mouse!", kind="Toddler",
     pace=0.75)


def shape(name, x, y, size, colour, high=1.0):
    return (f'<g transform="translate({x - size / 2:g} {y - size * high / 2:g}) scale({size / 100:g} {size * high / 100:g})">'
            f'<path d="{SHAPES[name][0]}" fill="{colour}" stroke="#47301c" stroke-width="3" stroke-linejoin="round"/></g>')


def pattern(name, x, y, size, colour):
    return (f'<g transform="translate({x - size / 2:g} {y - size / 2:g}) scale({size / 100:g})">'
            + "".join(f'<path d="{line}" fill="none" stroke="{colour}" stroke-width="5" stroke-linecap="round"/>' for line in PATTERNS[name]) + "</g>")


# For each step: the shape that the mouse draws, the narrator's text, and what is added to her picture.
STEPS = (
    ("square", "The mouse has no house. So she draws a square.", shape("square", 250, 330, 170, "#ffe0a3")),
    ("triangle", "The roof is a triangle.", shape("triangle", 250, 212, 200, "#d9542b", 0.5)),
    ("rectangle", "The door is a rectangle.", f'<g transform="rotate(90 215 362)">{shape("rectangle", 215, 362, 66, "#8a5a34")}</g>'),
    ("circle", "The window is a circle.", shape("circle", 290, 320, 48, "#aee3f7")),
    ("oval", "Her pond is an oval.", shape("oval", 420, 440, 100, "#4fb2dc", 0.6)),
    ("waves", "The water makes waves.", pattern("waves", 420, 440, 56, "#ffffff")),
    ("diamond", "This diamond can fly! It is a kite.", shape("diamond", 455, 262, 56, "#8a44c8")),
    ("spiral", "Is dinner ready? The smoke turns in a spiral.", '<path d="M290 172H314V226L290 202Z" fill="#a8452c" stroke="#47301c" stroke-width="3" stroke-linejoin="round"/>' + pattern("spiral", 306, 144, 46, "#7d8794")),
    ("zigzag", "The fence is a zigzag.", "".join(box(x, 392, 9, 58, 3, "#8a5a34") for x in (34, 84, 134)) + f'<path d="M30 424L47 404L64 424L81 404L98 424L115 404L132 424L149 404" fill="none" stroke="#b9783c" stroke-width="8" stroke-linejoin="round" stroke-linecap="round"/>'),
    ("rain", "Oh dear, it’s raining!", pattern("rain", 90, 190, 90, "#2f7fb5")),
    ("star", "And now it is dark. A star comes out.", shape("star", 70, 250, 62, "#ffd21f")),
    ("heart", "A heart on the door says: Come in!", shape("heart", 215, 350, 26, "#e23b2e")))


def picture_so_far(steps):
    return "".join(drawing for number, (name, _, drawing) in enumerate(STEPS, 1) if number <= steps and (name != "rain" or number == steps))


def large(steps, up=60):
    return f'<g transform="translate(12 {-up}) scale(2)">{picture_so_far(steps)}</g>'


cover("meadow", large(4), stand("mouse", 800, 894, 200), middle=150)

frames = []
for number, (name, text, _) in enumerate(STEPS, 1):
    kind = "shapes" if name in SHAPES else "patterns"
    sign = pattern(name, 248, 248, 230, "#2272d9") if kind == "patterns" else shape(name, 248, 248, 230, "#ffd21f")
    frames += [small(text, "night" if name in ("star", "heart") else "meadow", picture_so_far(number), put("mouse", 320, 446, 64),
                     says={"mouse": f"{name}!"}),
               sheet(sign, writes(name, name, kind=kind))]
for first in range(0, len(frames), 4):
    page(*frames[first:first + 4])

page(whole("Now you! Draw a house of your own.", "evening", large(12, 140), put("mouse", 660, 690, 130), below=True, says={"mouse": "Your turn!"}))
page(whole("", "classroom", draws("house")))
page(whole("", "meadow", paints("house", "kite", "flower")))
page(whole("“Come in,” says the mouse. “There is room for everybody.”", "evening", large(12, 140), put("mouse", 660, 690, 130), put("snail", 355, 690, 110, flip=True),
           on("everybody", gathers("red-heart pink-heart", 440, 560, 50)), below=True, says={"mouse": "Come in!"}))
