"""Places where stories happen: whole grounds for pages and frames of any shape. Each is drawn 1000 high and as wide as it
must be. Words often cover its upper quarter, so what is worth seeing stands lower; friends stand well from 780 on."""
import random

from .drawings import put
from .look import box, mix
from .scenery import cloud, fade, glow, grass, hill, sky, sun

PLACES = {}
DUSK = ("#6f6bc0", "#f4a07c", "#ffe0a3")
NIGHT = ("#141c4d", "#2b3f86", "#5a6fb5")


def place(name, width=1024, height=1024):
    """One of the PLACES, as large as asked for; everything beyond it is cut off."""
    wide = 1000 * width / height
    return (f'<svg width="{width}" height="{height}" viewBox="0 0 {wide:g} 1000" preserveAspectRatio="none">'
            f'{"".join(PLACES[name](wide))}</svg>')


def a_place(draw):
    PLACES[draw.__name__] = draw
    return draw


# ---- What places are made of ----

def land(wide, height, colour, bend=30):
    """Hills that go up and down, about 400 from top to top."""
    count = max(2, round(wide / 200))
    return hill([(wide * i / count, height + (bend if i % 2 else -bend)) for i in range(count + 1)], colour, 1010)


def spread(wide, every, seed=1):
    """Places across the width, not quite evenly."""
    dice = random.Random(seed)
    count = max(1, round(wide / every))
    return [wide * (i + 0.5) / count + dice.uniform(-0.2, 0.2) * every for i in range(count)]


def row(names, wide, y, size, every, seed=1, **more):
    """Drawings in turn from the left to the right."""
    return "".join(put(names[i % len(names)], x, y + (i * 37 + seed * 11) % 23, size * (0.88 + 0.08 * (i % 4)), **more)
                   for i, x in enumerate(spread(wide, every, seed)))


def clouds(wide, seed=1):
    return "".join(cloud(round(x), (330, 470, 400)[(i + seed) % 3], 200 - 30 * (i % 3), 0.9)
                   for i, x in enumerate(spread(wide, 360, seed)))


def stars(wide, seed=1):
    dice = random.Random(seed)
    return "".join(f'<circle cx="{dice.uniform(0, wide):.0f}" cy="{dice.uniform(10, 560):.0f}" '
                   f'r="{dice.uniform(2, 5):.1f}" fill="#fff6c9"/>' for _ in range(round(wide / 20)))


def moon(x, y, size):
    return (glow(x, y, round(size * 2.7)) + f'<circle cx="{x}" cy="{y}" r="{size}" fill="#fff1b8"/>'
            + "".join(f'<circle cx="{x + a * size:g}" cy="{y + b * size:g}" r="{r * size:g}" fill="#f1dc93"/>'
                      for a, b, r in ((-0.35, -0.27, 0.19), (0.35, 0.3, 0.24), (0.2, -0.5, 0.1))))


def waves(wide, *heights):
    return "".join(f'<path d="M0 {y}{"q30 -12 60 0t60 0" * (round(wide / 120) + 1)}" fill="none" stroke="#a8e2f5" '
                   f'stroke-width="6"/>' for y in heights)


def room(wide, wall, floor, *things):
    define, fill = fade(wall, mix(wall, "#ffffff", 0.35))
    return (define, box(0, 0, wide, 760, 0, fill), box(0, 736, wide, 24, 0, "#ffffff"), box(0, 760, wide, 240, 0, floor),
            *(box(0, y, wide, 4, 0, mix(floor, "#3a1800", 0.12)) for y in (810, 870, 940)), *things)


def pane(x, y, width, height, *view):
    """A window with a view."""
    return (box(x - 14, y - 14, width + 28, height + 28, 14, "#ffffff")
            + f'<svg x="{x}" y="{y}" width="{width}" height="{height}">{"".join(view)}</svg>'
            + box(x + width / 2 - 6, y, 12, height, 0, "#ffffff") + box(x, y + height / 2 - 6, width, 12, 0, "#ffffff"))


# ---- Outside ----

@a_place
def meadow(wide):
    return (sky(wide, 760), sun(round(wide * 0.8), 390, 56), clouds(wide), land(wide, 640, "#a5dbc4"),
            row(("evergreen-tree", "deciduous-tree"), wide, 590, 110, 330, 6, alpha=0.8), land(wide, 700, "#8ccf8c", -24),
            land(wide, 780, "#74c163"), grass((0, 820, wide, 1000), round(wide / 40), "#3f9140"),
            row(("blossom", "tulip", "cherry-blossom", "hibiscus"), wide, 900, 62, 230, 3))


@a_place
def garden(wide):
    hedge = "".join(f'<circle cx="{x}" cy="700" r="70" fill="#5aa564"/>' for x in range(0, round(wide) + 60, 90))
    return (sky(wide, 760), clouds(wide, 2), hedge, box(0, 690, wide, 110, 0, "#5aa564"),
            row(("sunflower", "rose", "hibiscus", "tulip"), wide, 690, 130, 170, 2), land(wide, 790, "#86c65a", 10),
            grass((0, 830, wide, 1000), round(wide / 44), "#4d9a3c"), put("potted-plant", 90, 830, 120))


@a_place
def farm(wide):
    posts = "".join(box(x, 690, 16, 100, 5, "#fff4e0") for x in range(10, round(wide), 70))
    return (sky(wide, 760), sun(round(wide / 2), 400, 52), clouds(wide, 2), land(wide, 640, "#f2d675"),
            land(wide, 690, "#b9d86a", -20), put("hut", 150, 570, 250), put("tractor", wide - 190, 640, 180), posts,
            box(0, 712, wide, 12, 4, "#fff4e0"), box(0, 752, wide, 12, 4, "#fff4e0"), land(wide, 800, "#86c65a", 14),
            grass((0, 840, wide, 1000), round(wide / 44), "#4d9a3c"))


@a_place
def forest(wide):
    return (sky(wide, 760, "#9fdcc9", "#d2f0dc", "#f3f7d6"), row(("evergreen-tree",), wide, 520, 330, 150, 1, alpha=0.35),
            land(wide, 680, "#7cc08a", 16), row(("evergreen-tree", "deciduous-tree"), wide, 560, 400, 300, 4),
            land(wide, 780, "#5aa564", 18), row(("mushroom", "herb", "seedling"), wide, 850, 68, 290, 5),
            grass((0, 850, wide, 1000), round(wide / 40), "#2f7a44"))


@a_place
def jungle(wide):
    return (sky(wide, 800, "#bfe8a8", "#dff2b8", "#f7f5c8"), row(("palm-tree",), wide, 540, 420, 190, 2, alpha=0.35),
            land(wide, 690, "#6fb85e", 20), row(("palm-tree", "deciduous-tree"), wide, 540, 470, 330, 5),
            land(wide, 790, "#4a9a50", 18), row(("herb", "hibiscus", "potted-plant", "leafy-green"), wide, 840, 120, 230, 3),
            land(wide, 900, "#3f8a48", 10))


@a_place
def pond(wide):
    water = f'cx="{wide / 2}" rx="{wide * 0.44}"'
    return (sky(wide, 700), clouds(wide, 3), land(wide, 560, "#8ccf8c"), row(("deciduous-tree",), wide, 500, 200, 420, 2),
            land(wide, 640, "#74c163", 10), f'<ellipse {water} cy="790" ry="110" fill="#4fb2dc"/>',
            f'<ellipse {water} cy="780" ry="98" fill="#74c9ea"/>',
            *(f'<ellipse cx="{wide * x}" cy="{y}" rx="52" ry="17" fill="#5cb04d"/>'
              for x, y in ((0.3, 770), (0.55, 830), (0.72, 760))),
            put("lotus", wide * 0.72, 742, 60), land(wide, 920, "#5cb04d", 8),
            row(("sheaf-of-rice",), wide, 860, 120, 480, 7))


@a_place
def mountains(wide):
    peaks = ""
    for i, x in enumerate(spread(wide, 330, 3)):
        top = 330 + i % 2 * 70
        side = 260 * 110 / (760 - top)  # where the snow ends
        peaks += (f'<path d="M{x - 260:g} 760L{x:g} {top}L{x + 260:g} 760Z" fill="#8fa3b8"/>'
                  f'<path d="M{x - side:g} {top + 110}L{x:g} {top}L{x + side:g} {top + 110}L{x + side / 2:g} {top + 84}'
                  f'L{x:g} {top + 122}L{x - side / 2:g} {top + 86}Z" fill="#fff"/>')
    return (sky(wide, 760), clouds(wide, 3), peaks, land(wide, 690, "#8ccf8c"),
            row(("evergreen-tree",), wide, 660, 130, 170, 5), land(wide, 780, "#74c163"),
            grass((0, 820, wide, 1000), round(wide / 40), "#3f9140"), row(("rock", "blossom"), wide, 880, 70, 330, 4))


@a_place
def beach(wide):
    return (sky(wide, 620), sun(150, 390, 56), clouds(wide, 2), box(0, 560, wide, 300, 0, "#3fb0da"),
            waves(wide, 600, 650, 700), land(wide, 760, "#fff6dc", 10),
            land(wide, 774, "#f5d48a", 10),
            put("palm-tree", wide - 120, 600, 380), row(("spiral-shell",), wide, 900, 50, 340, 3))


@a_place
def sea(wide, light=(), height=390):
    """Open water, for boats: they float well at 690."""
    return (sky(wide, 700, *light), sun(round(wide * 0.75), height, 56), clouds(wide, 1), put("desert-island", 170, 560, 170),
            box(0, 620, wide, 380, 0, "#3fb0da"), waves(wide, 660, 720), box(0, 780, wide, 220, 0, "#2f95c4"),
            waves(wide, 800, 870, 940))


@a_place
def sunset(wide):
    """The sea at the end of the day."""
    return sea(wide, DUSK, 590)


@a_place
def underwater(wide):
    return (sky(wide, 1000, "#7fdcf0", "#2f9fd0", "#1f6aa8"),
            *(f'<path d="M{x} 0L{x - 120} 1000H{x + 60}Z" fill="#fff" opacity=".1"/>' for x in spread(wide, 260)),
            *(f'<circle cx="{x}" cy="{280 + i * 97 % 420}" r="{8 + i % 3 * 6}" fill="none" stroke="#e2f8ff" '
              f'stroke-width="4" opacity=".7"/>' for i, x in enumerate(spread(wide, 120, 6))),
            land(wide, 840, "#c9b98a", 20), row(("coral", "herb", "spiral-shell"), wide, 820, 150, 270, 2),
            land(wide, 920, "#e2cf9a", 12))


@a_place
def night(wide):
    return (sky(wide, 760, *NIGHT), stars(wide), moon(round(wide - 190), 400, 70), land(wide, 640, "#3c5f7d"),
            row(("evergreen-tree",), wide, 590, 180, 260, 2, alpha=0.5), land(wide, 760, "#2f5d4d"),
            grass((0, 820, wide, 1000), round(wide / 44), "#1f4638"))


@a_place
def evening(wide):
    return (sky(wide, 760, *DUSK), sun(round(wide / 2), 590, 70), land(wide, 650, "#8f6f9e"), land(wide, 710, "#6d6a8c", -20),
            row(("deciduous-tree",), wide, 650, 190, 520, 4, alpha=0.6), land(wide, 790, "#5a7d5c"),
            grass((0, 830, wide, 1000), round(wide / 44), "#3c6146"))


@a_place
def ice(wide):
    """Snow where no tree grows: the home of penguins."""
    bergs = "".join(f'<path d="M{x - 130:g} 660L{x - 70:g} {top + 60}L{x - 10:g} {top}L{x + 60:g} {top + 90}L{x + 130:g} 660Z" fill="#e9f5fc"/>'
                    f'<path d="M{x - 10:g} {top}L{x + 60:g} {top + 90}L{x + 130:g} 660H{x + 20:g}Z" fill="#bcdcf0"/>'
                    for x, top in zip(spread(wide, 330, 5), (430, 500, 460) * 9))
    return snow(wide, bergs)


@a_place
def snow(wide, behind=None):
    dice = random.Random(4)
    return (sky(wide, 760, "#a9cfe8", "#dcecf5", "#f6fafc"), land(wide, 620, "#cfe0ec"),
            behind or row(("evergreen-tree",), wide, 600, 240, 220, 3), land(wide, 740, "#e6f0f7"), land(wide, 800, "#f7fbfe", 16),
            *(f'<circle cx="{dice.uniform(0, wide):.0f}" cy="{dice.uniform(0, 900):.0f}" r="{dice.uniform(4, 9):.0f}" '
              f'fill="#fff"/>' for _ in range(round(wide / 18))))


@a_place
def desert(wide):
    return (sky(wide, 760, "#8fd3f4", "#fbe7c0", "#ffe0a3"), sun(round(wide * 0.7), 400, 64), land(wide, 640, "#f0bd72"),
            land(wide, 710, "#f4cc85", -30), row(("cactus",), wide, 690, 200, 460, 2), land(wide, 790, "#f7d99a"),
            row(("rock",), wide, 870, 70, 500, 3))


@a_place
def space(wide):
    return (box(0, 0, wide, 1000, 0, "#171a45"), stars(wide, 2), stars(wide, 9), put("ringed-planet", 190, 420, 220),
            put("globe-showing-europe-africa", wide - 180, 480, 190), land(wide, 780, "#a9a3c9", 20),
            *(f'<ellipse cx="{x}" cy="{870 + i % 3 * 30}" rx="{50 + i % 2 * 20}" ry="{15 + i % 2 * 5}" fill="#8a84ad"/>'
              for i, x in enumerate(spread(wide, 230, 4))))


@a_place
def town(wide):
    houses = ("house", "office-building", "house-with-garden", "school", "hospital")
    return (sky(wide, 760), clouds(wide, 1), land(wide, 640, "#a5dbc4"),
            *(put(houses[i % 5], x, 580, 290) for i, x in enumerate(spread(wide, 300, 8))),
            box(0, 700, wide, 34, 0, "#d9d2c4"), box(0, 734, wide, 106, 0, "#7f8794"),
            *(box(x, 781, 80, 10, 4, "#fff") for x in range(30, round(wide), 180)),
            # Everybody stands on the near pavement, for children look where others walk.
            box(0, 840, wide, 160, 0, "#e6dfd1"), box(0, 840, wide, 16, 0, "#c3b9a6"), box(0, 920, wide, 3, 0, "#cfc6b4"),
            *(f'<path d="M{x} 856L{x - 26} 1000" stroke="#cfc6b4" stroke-width="3"/>' for x in range(60, round(wide) + 40, 150)))


@a_place
def playground(wide):
    return (sky(wide, 760), clouds(wide, 2), land(wide, 640, "#a5dbc4"), row(("deciduous-tree",), wide, 560, 240, 380, 3),
            land(wide, 720, "#8ccf8c", 12), put("playground-slide", 190, 640, 290), put("carousel-horse", wide - 170, 670, 210),
            land(wide, 800, "#f1d9a0", 8), row(("bucket", "soccer-ball", "kite"), wide, 900, 70, 360, 6))


# ---- Inside ----

@a_place
def nursery(wide):
    """A bedroom with room for a bed in which somebody sleeps."""
    view = sky(250, 250, *NIGHT), put("crescent-moon", 175, 80, 80), put("star", 70, 70, 26)
    return room(wide, "#cfdcf7", "#d9a667", pane(90, 300, 250, 250, *view), put("teddy-bear", 120, 690, 130),
                f'<ellipse cx="{wide / 2}" cy="890" rx="{wide * 0.32}" ry="60" fill="#e88fa8"/>')


@a_place
def bedroom(wide):
    return *nursery(wide), put("bed", wide - 230, 650, 400)


@a_place
def kitchen(wide):
    view = sky(260, 200), hill([(0, 140), (140, 116), (260, 146)], "#74c163", 210)
    shelf = (put(name, wide - 350 + 80 * i, 350, 76) for i, name in enumerate(("honey-pot", "jar", "teapot", "red-apple")))
    doors = (box(x + 20, 626, 150, 114, 10, "#ffffff") + f'<circle cx="{x + 150}" cy="680" r="8" fill="#b9783c"/>'
             for x in range(0, round(wide), 190))
    return room(wide, "#ffe9c2", "#c9dbe2", pane(110, 310, 260, 200, *view),
                box(wide - 400, 390, 340, 18, 6, "#b9783c"), *shelf,
                box(0, 580, wide, 26, 6, "#d9965a"), box(0, 606, wide, 154, 0, "#f7f1e4"), *doors,
                put("pot-of-food", 480, 530, 110))


@a_place
def classroom(wide):
    return room(wide, "#d8efe0", "#d9a667", box(wide / 2 - 240, 290, 480, 290, 16, "#b9783c"),
                box(wide / 2 - 224, 306, 448, 258, 8, "#2f6b57"), put("abacus", 120, 650, 150),
                put("globe-showing-americas", wide - 110, 650, 130), put("books", wide - 260, 690, 110))


@a_place
def art_room(wide):
    """Free in the middle, for an easel."""
    pinned = "".join(f'<g transform="rotate({turn} {wide - x} {y})">{box(wide - x - 62, y - 52, 124, 104, 6, "#fffefa")}'
                     f'{put(drawing, wide - x, y + 4, 80)}<circle cx="{wide - x}" cy="{y - 42}" r="8" fill="{pin}"/></g>'
                     for drawing, x, y, turn, pin in (("sunflower", 250, 190, -5, "#cf3a2c"), ("sailboat", 104, 160, 4, "#1c6bb5"),
                                                      ("rainbow", 178, 316, 2, "#ffc93c")))
    view = sky(220, 220), hill([(0, 150), (110, 128), (220, 156)], "#74c163", 230), put("deciduous-tree", 156, 112, 90)
    return room(wide, "#d8efe0", "#d9a667", pane(70, 190, 220, 220, *view), pinned)


@a_place
def castle_hall(wide):
    columns = (box(x - 34, 0, 68, 760, 0, "#e2d6c3") + box(x - 48, 700, 96, 60, 8, "#cbb994") for x in (60, wide - 60))
    return room(wide, "#bda8d6", "#c9b7a0", pane(wide / 2 - 100, 300, 200, 260, sky(200, 260)), *columns,
                f'<path d="M{wide / 2 - 70} 760H{wide / 2 + 70}L{wide / 2 + 190} 1000H{wide / 2 - 190}Z" fill="#c23b3b"/>',
                *(put("shield", x, 420, 130) for x in (wide * 0.25, wide * 0.75)))


@a_place
def attic(wide):
    """Under the roof, on a wet day: old things want to be found."""
    middle, slope, beam = wide / 2, 340, "#9a6b43"
    view = f'cx="{middle}" cy="330"'
    rain = "".join(f'<path d="M{middle + x} {y}l-7 26" stroke="#eaf6fb" stroke-width="5" stroke-linecap="round"/>'
                   for x, y in ((-50, 270), (-14, 330), (24, 262), (58, 318), (-64, 350), (20, 385)))
    roofs = "".join(f'<path d="M{x} 0H{top}L{x} 560Z" fill="#b98459"/><path d="M{top} 0L{x} 560" stroke="{beam}" stroke-width="30"/>'
                    + "".join(f'<path d="M{x + (top - x) * part:g} 0L{x} {560 * part:g}" stroke="#a97549" stroke-width="5"/>' for part in (0.3, 0.6))
                    for x, top in ((0, slope), (wide, wide - slope)))
    return room(wide, "#f0d9b0", "#c08a58", f'<circle {view} r="112" fill="{beam}"/><circle {view} r="92" fill="#8db4cf"/>', rain,
                box(middle - 6, 238, 12, 184, 0, beam), box(middle - 92, 324, 184, 12, 0, beam), roofs,
                put("package", 96, 690, 190), put("package", 190, 750, 110), put("luggage", wide - 90, 690, 190))
