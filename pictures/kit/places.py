"""Backgrounds for pages and frames of any shape. Each is drawn 1000 high, with the necessary width. Text
often covers the upper quarter, so important things are lower. Characters look right with their feet at y 780
or more."""
import random

from .drawings import Drawing, put
from .look import box, mix
from .scenery import cloud, curve, fade, glow, grass, hill, shadow, sky, sun

PLACES = {}
DUSK = ("#6f6bc0", "#f4a07c", "#ffe0a3")
NIGHT = ("#141c4d", "#2b3f86", "#5a6fb5")


def place(name, width=1024, height=1024):
    """Draws one of the PLACES with this size, and clips it."""
    wide = 1000 * width / height
    return (f'<svg width="{width}" height="{height}" viewBox="0 0 {wide:g} 1000" preserveAspectRatio="none">'
            f'{"".join(PLACES[name](wide))}</svg>')


def with_shadow(name, height, thing):
    """Adds a shadow to a drawing if it stands on the ground of this place."""
    if name in ("sea", "sunset", "underwater", "space", "pond") or not isinstance(thing, Drawing) or thing.turn:
        return thing
    foot = thing.y + thing.size * 0.46
    return shadow(thing.x, foot, thing.size * 0.75, 0.18) + thing if height * 0.78 < foot < height * 0.99 else thing


def register_place(draw):
    PLACES[draw.__name__] = draw
    return draw


# ---- Parts of places ----

def land(wide, height, colour, bend=30):
    """Rolling hills, with about 400 units between their tops."""
    count = max(2, round(wide / 200))
    ridge = [(wide * i / count, height + (bend if i % 2 else -bend)) for i in range(count + 1)]
    return hill(ridge, colour, 1010) + "".join(
        f'<path d="{curve([(x, y + down) for x, y in ridge])}" fill="none" stroke="#fffbd6" stroke-opacity="{alpha}" stroke-width="{width}"/>'
        for down, width, alpha in ((16, 26, 0.12), (62, 40, 0.07)))


def spread(wide, every, seed=1):
    """Returns x positions across the width, with slightly random distances."""
    dice = random.Random(seed)
    count = max(1, round(wide / every))
    return [wide * (i + 0.5) / count + dice.uniform(-0.2, 0.2) * every for i in range(count)]


def row(names, wide, y, size, every, seed=1, **more):
    """A row of drawings, repeated from left to right, each with its shadow."""
    things = [(names[i % len(names)], x, y + (i * 37 + seed * 11) % 23, size * (0.88 + 0.08 * (i % 4)))
              for i, x in enumerate(spread(wide, every, seed))]
    return "".join(shadow(x, below + large * 0.46, large * 0.7, 0.16) + put(name, x, below, large, **more) for name, x, below, large in things)


def bushes(wide, y, size, colour, every, seed=1):
    """Round bushes, lit from the left."""
    dice = random.Random(seed)
    found = ""
    for x in spread(wide, every, seed):
        puffs = [(x + a * size, y - b * size, size * r * dice.uniform(0.9, 1.1))
                 for a, b, r in ((-0.5, 0.1, 0.34), (0.45, 0.08, 0.36), (0, 0.32, 0.46))]
        found += shadow(x, y + size * 0.3, size * 1.7, 0.14) + "".join(
            f'<circle cx="{a + size * off:.0f}" cy="{b + size * off:.0f}" r="{r * part:.0f}" fill="{shade}"/>'
            for off, part, shade in ((0, 1, mix(colour, "#0b4a3a", 0.2)), (-0.05, 0.86, colour), (-0.12, 0.5, mix(colour, "#fff3b0", 0.22)))
            for a, b, r in puffs)
    return found


def flowers(wide, top, bottom, every=46, seed=1, colours=("#ffffff", "#ffd54f", "#ff9fb8", "#c3a6f0")):
    """Small flowers in the grass. The nearer ones are larger."""
    dice = random.Random(seed)
    found = ""
    for i, x in enumerate(spread(wide, every, seed)):
        y = dice.uniform(top, bottom)
        size = 3.5 + 5 * (y - top) / (bottom - top)
        petals = "".join(f"M{x + a * size:.1f} {y + b * size:.1f}h0" for a, b in ((0, -1), (0.95, -0.3), (0.6, 0.8), (-0.6, 0.8), (-0.95, -0.3)))
        colour = colours[i % len(colours)]
        found += (f'<path d="M{x:.1f} {y:.1f}q3 {size * 2:.0f} 0 {size * 3.4:.0f}" fill="none" stroke="#3f9140" stroke-width="2.5"/>'
                  f'<path d="{petals}" stroke="{colour}" stroke-width="{size * 1.25:.1f}" stroke-linecap="round"/>'
                  f'<circle cx="{x:.1f}" cy="{y:.1f}" r="{size * 0.55:.1f}" fill="{"#f5a623" if colour != "#ffd54f" else "#fff6d8"}"/>')
    return found


def woods(wide, y, colour, seed=1):
    """The far edge of a wood."""
    dice = random.Random(seed)
    tops = "".join(f'<ellipse cx="{x:.0f}" cy="{y:.0f}" rx="{dice.uniform(24, 40):.0f}" ry="{dice.uniform(24, 52):.0f}"/>'
                   for x in range(0, round(wide) + 40, 36))
    return f'<g fill="{colour}">{tops}{box(0, y, wide, 80, 0, colour)}</g>'


def beams(wide, left, right):
    """Sunlight from the upper right."""
    return "".join(f'<path d="M{wide * x:.0f} 0h{width}l-{260} 1000h-{width * 2}Z" fill="#fffbd6" opacity=".13"/>'
                   for x, width in ((left, 90), ((left + right) / 2, 50), (right, 110)))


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


def room(wide, wall, floor, *things, has_boards=True):
    """A room with striped wallpaper and a wooden floor."""
    define, fill = fade(wall, mix(wall, "#ffffff", 0.35))
    dark = mix(floor, "#3a1800", 0.14)
    ends = "".join(f'<path d="M{x} {top}V{bottom}" stroke="{dark}" stroke-width="3"/>' for row, (top, bottom) in enumerate(
        ((760, 810), (810, 870), (870, 940), (940, 1000))) for x in range(70 + row * 130 % 290, round(wide), 290))
    return (define, box(0, 0, wide, 760, 0, fill), *(box(x, 0, 34, 760, 0, "#ffffff", 'opacity=".16"') for x in range(0, round(wide), 68)),
            box(0, 730, wide, 30, 0, "#ffffff"), box(0, 754, wide, 6, 0, mix(wall, "#3a1800", 0.18)), box(0, 760, wide, 240, 0, floor),
            *(box(0, y, wide, 4, 0, dark) for y in (810, 870, 940) if has_boards), ends if has_boards else "",
            box(0, 760, wide, 26, 0, "#3a1800", 'opacity=".08"'), *things)


def daylight(x, width):
    """The light from a window on the floor."""
    return f'<path d="M{x} 775h{width}l90 150h-{width + 30}Z" fill="#fffbe0" opacity=".28"/>'


def sideboard(x, width, colour="#e3a86a"):
    """A low sideboard at the wall. Its top is at y 612."""
    dark = mix(colour, "#3a1800", 0.22)
    doors = max(1, round(width / 130))
    each = (width - 12) / doors
    return (box(x - 4, 756, width + 8, 14, 6, "#3a1800", 'opacity=".2"') + box(x, 612, width, 150, 8, dark) + box(x - 8, 612, width + 16, 18, 7, colour)
            + "".join(box(x + 8 + i * each, 640, each - 6, 108, 7, colour) + f'<circle cx="{x + 8 + i * each + (each - 6) * (0.84 if i % 2 == 0 else 0.16):g}" '
                      f'cy="694" r="6" fill="#fff4dc"/>' for i in range(doors)))


def pane(x, y, width, height, *view):
    """A window with a view."""
    return (box(x - 12, y - 8, width + 28, height + 30, 14, "#3a1800", 'opacity=".12"') + box(x - 14, y - 14, width + 28, height + 28, 14, "#ffffff")
            + f'<svg x="{x}" y="{y}" width="{width}" height="{height}">{"".join(view)}</svg>'
            + box(x + width / 2 - 6, y, 12, height, 0, "#ffffff") + box(x, y + height / 2 - 6, width, 12, 0, "#ffffff")
            + box(x - 24, y + height + 8, width + 48, 16, 6, "#ffffff") + box(x - 24, y + height + 20, width + 48, 5, 2, "#d9d2c4"))


# ---- Outside ----

@register_place
def meadow(wide):
    return (sky(wide, 760), sun(round(wide * 0.8), 390, 56), clouds(wide), woods(wide, 622, "#b5dfd6"), land(wide, 640, "#a5dbc4"),
            bushes(wide, 676, 46, "#7cc28e", 210, 5), land(wide, 700, "#8ccf8c", -24), put("deciduous-tree", 84, 620, 230),
            put("deciduous-tree", wide - 60, 640, 190), put("evergreen-tree", wide - 176, 656, 140), land(wide, 780, "#74c163"),
            grass((0, 820, wide, 1000), round(wide / 22), "#4d9f48"), flowers(wide, 820, 970))


def barn(x, y, size):
    """A red barn with white boards. x, y is the middle of its lower edge."""
    return (shadow(x, y, size * 1.1) + f'<g transform="translate({x} {y}) scale({size / 200:g})"><path d="M-92 0V-92L-64 -142L0 -168L64 -142L92 -92V0Z" fill="#c9463a"/>'
            '<path d="M20 0V-160L64 -142L92 -92V0Z" fill="#3a1800" opacity=".1"/>'
            '<path d="M-104 -86L-72 -146L0 -178L72 -146L104 -86" fill="none" stroke="#7b3a2c" stroke-width="15" stroke-linejoin="round" stroke-linecap="round"/>'
            + box(-40, -80, 80, 80, 3, "#fff4e0") + box(-33, -73, 66, 73, 2, "#a9362c")
            + '<path d="M-33 -73L33 0M33 -73L-33 0M0 -73V0" stroke="#fff4e0" stroke-width="6"/>'
            + box(-17, -132, 34, 32, 3, "#fff4e0") + box(-11, -126, 22, 20, 2, "#5b2a20") + "</g>")


@register_place
def garden(wide):
    hedge = "".join(f'<circle cx="{x}" cy="{696 + x % 4 * 5}" r="74" fill="#5aa564"/><circle cx="{x - 12}" cy="{684 + x % 4 * 5}" r="52" fill="#6fb873"/>'
                    for x in range(0, round(wide) + 60, 90))
    return (sky(wide, 760), clouds(wide, 2), woods(wide, 600, "#a5dbc4", 3), hedge, box(0, 700, wide, 110, 0, "#5aa564"),
            bushes(wide, 752, 44, "#6fb873", 120, 4), f'<ellipse cx="{wide / 2}" cy="790" rx="{wide * 0.56}" ry="34" fill="#8a5f3c"/>',
            row(("sunflower", "rose", "hibiscus", "tulip"), wide, 704, 140, 170, 2), land(wide, 800, "#86c65a", 8),
            grass((0, 830, wide, 1000), round(wide / 24), "#4d9a3c"), flowers(wide, 840, 975, 70, 5), put("potted-plant", 80, 850, 130))


@register_place
def farm(wide):
    posts = "".join(box(x, 690, 16, 100, 5, "#fff4e0") + box(x + 16, 694, 4, 96, 2, "#d8c6a4") for x in range(10, round(wide), 70))
    rows = "".join(f'<path d="M{wide / 2 + (x - wide / 2) * 0.5:.0f} 630L{x} 720" stroke="#d9b44f" stroke-width="7" stroke-linecap="round" opacity=".6"/>'
                   for x in range(-120, round(wide) + 160, 56))
    return (sky(wide, 760), sun(round(wide / 2), 400, 52), clouds(wide, 2), woods(wide, 612, "#b9dfc0", 2), land(wide, 640, "#f2d675"), rows,
            land(wide, 690, "#b9d86a", -20), barn(150, 700, 250), put("deciduous-tree", 312, 620, 150), put("tractor", wide - 190, 640, 180), posts,
            box(0, 712, wide, 12, 4, "#fff4e0"), box(0, 752, wide, 12, 4, "#fff4e0"), land(wide, 800, "#86c65a", 14),
            grass((0, 840, wide, 1000), round(wide / 24), "#4d9a3c"), flowers(wide, 850, 975, 80, 8))


@register_place
def forest(wide):
    return (sky(wide, 760, "#9fdcc9", "#d2f0dc", "#f3f7d6"), row(("evergreen-tree",), wide, 500, 360, 130, 1, alpha=0.3),
            woods(wide, 660, "#9ad0a2", 7), land(wide, 680, "#7cc08a", 16), row(("evergreen-tree", "deciduous-tree"), wide, 540, 430, 300, 4),
            beams(wide, 0.25, 0.95), bushes(wide, 772, 60, "#4f9e60", 240, 6), land(wide, 790, "#5aa564", 18),
            row(("mushroom", "herb", "seedling"), wide, 850, 72, 290, 5), grass((0, 850, wide, 1000), round(wide / 24), "#2f7a44"),
            flowers(wide, 850, 975, 120, 3, ("#ffffff", "#c3a6f0")))


@register_place
def jungle(wide):
    return (sky(wide, 800, "#bfe8a8", "#dff2b8", "#f7f5c8"), row(("palm-tree",), wide, 540, 420, 190, 2, alpha=0.35),
            land(wide, 690, "#6fb85e", 20), row(("palm-tree", "deciduous-tree"), wide, 540, 470, 330, 5),
            land(wide, 790, "#4a9a50", 18), row(("herb", "hibiscus", "potted-plant", "leafy-green"), wide, 840, 120, 230, 3),
            land(wide, 900, "#3f8a48", 10))


@register_place
def pond(wide):
    water = f'cx="{wide / 2}" rx="{wide * 0.44}"'
    return (sky(wide, 700), clouds(wide, 3), woods(wide, 540, "#a5dbc4", 5), land(wide, 560, "#8ccf8c"), row(("deciduous-tree",), wide, 490, 250, 420, 2),
            bushes(wide, 640, 50, "#6cb56a", 260, 9), land(wide, 640, "#74c163", 10), f'<ellipse {water} cy="790" ry="110" fill="#4fb2dc"/>',
            f'<ellipse {water} cy="780" ry="98" fill="#74c9ea"/>',
            *(f'<path d="M{wide * x:.0f} {y}h{long}" stroke="#d9f4fc" stroke-width="6" stroke-linecap="round" opacity=".8"/>'
              for x, y, long in ((0.2, 800, 70), (0.42, 726, 90), (0.6, 790, 50), (0.38, 850, 60), (0.78, 812, 60))),
            *(f'<ellipse cx="{wide * x}" cy="{y}" rx="52" ry="17" fill="#5cb04d"/>'
              for x, y in ((0.3, 770), (0.55, 830), (0.72, 760))),
            put("lotus", wide * 0.72, 742, 60), land(wide, 920, "#5cb04d", 8), grass((0, 930, wide, 1000), round(wide / 26), "#3f9140"), flowers(wide, 925, 980, 90, 4),
            row(("sheaf-of-rice",), wide, 860, 120, 480, 7))


@register_place
def mountains(wide):
    peaks = ""
    for i, x in enumerate(spread(wide, 330, 3)):
        top = 330 + i % 2 * 70
        side = 260 * 110 / (760 - top)  # half the mountain's width where the snow ends
        peaks += (f'<path d="M{x - 260:g} 760L{x:g} {top}L{x + 260:g} 760Z" fill="#9db0c4"/>'
                  f'<path d="M{x:g} {top}L{x + 260:g} 760H{x + 40:g}L{x - 30:g} {top + 260}L{x + 26:g} {top + 150}Z" fill="#7f94ab"/>'
                  f'<path d="M{x - side:g} {top + 110}L{x:g} {top}L{x + side:g} {top + 110}L{x + side / 2:g} {top + 84}'
                  f'L{x:g} {top + 122}L{x - side / 2:g} {top + 86}Z" fill="#fff"/>')
    return (sky(wide, 760), *(f'<path d="M{x - 240:.0f} 760L{x:.0f} {440 + i % 2 * 50}L{x + 240:.0f} 760Z" fill="#c3d5e4"/>' for i, x in enumerate(spread(wide, 300, 8))),
            clouds(wide, 3), peaks, woods(wide, 690, "#9bcfae", 3), land(wide, 690, "#8ccf8c"),
            row(("evergreen-tree",), wide, 660, 130, 170, 5), land(wide, 780, "#74c163"),
            grass((0, 820, wide, 1000), round(wide / 22), "#4d9f48"), flowers(wide, 830, 970, 60, 2), row(("rock",), wide, 870, 74, 460, 4))


def sand(wide, top, colour="#dcb564"):
    dice = random.Random(3)
    grains = "".join(f"M{dice.uniform(0, wide):.0f} {dice.uniform(top, 1000):.0f}h0" for _ in range(round(wide / 7)))
    return f'<path d="{grains}" stroke="{colour}" stroke-width="6" stroke-linecap="round" opacity=".55"/>'


@register_place
def beach(wide):
    return (sky(wide, 620), sun(150, 390, 56), clouds(wide, 2), box(0, 560, wide, 300, 0, "#3fb0da"),
            box(0, 560, wide, 46, 0, "#2f95c4", 'opacity=".5"'), waves(wide, 600, 650, 700),
            land(wide, 750, "#bfeaf5", 10), land(wide, 764, "#fff6dc", 10), land(wide, 778, "#f5d48a", 10), sand(wide, 810),
            shadow(wide - 130, 792, 230), put("palm-tree", wide - 120, 600, 400), row(("spiral-shell",), wide, 890, 56, 340, 3))


@register_place
def sea(wide, light=(), height=390):
    """Open water for boats, which look right at y 690."""
    return (sky(wide, 700, *light), sun(round(wide * 0.75), height, 56), clouds(wide, 1), put("desert-island", 170, 560, 170),
            box(0, 620, wide, 380, 0, "#3fb0da"), waves(wide, 660, 720),
            *(box(round(wide * 0.75) - w / 2, y, w, 8, 4, "#fff3b0", 'opacity=".75"')  # the sun on the water
              for y, w in ((628, 170), (646, 120), (682, 150), (700, 80), (742, 104))), box(0, 780, wide, 220, 0, "#2f95c4"),
            waves(wide, 800, 870, 940))


@register_place
def sunset(wide):
    """The sea at the end of the day."""
    return sea(wide, DUSK, 590)


@register_place
def underwater(wide):
    return (sky(wide, 1000, "#7fdcf0", "#2f9fd0", "#1f6aa8"),
            *(f'<path d="M{x} 0L{x - 120} 1000H{x + 60}Z" fill="#fff" opacity=".1"/>' for x in spread(wide, 260)),
            *(f'<circle cx="{x}" cy="{280 + i * 97 % 420}" r="{8 + i % 3 * 6}" fill="none" stroke="#e2f8ff" '
              f'stroke-width="4" opacity=".7"/>' for i, x in enumerate(spread(wide, 120, 6))),
            land(wide, 840, "#c9b98a", 20), row(("coral", "herb", "spiral-shell"), wide, 820, 150, 270, 2),
            land(wide, 920, "#e2cf9a", 12))


@register_place
def night(wide):
    return (sky(wide, 760, *NIGHT), stars(wide), moon(round(wide - 190), 400, 70), woods(wide, 620, "#37507f", 4), land(wide, 640, "#3c5f7d"),
            row(("evergreen-tree",), wide, 570, 230, 260, 2, alpha=0.6), bushes(wide, 752, 44, "#35685e", 230, 3), land(wide, 760, "#2f5d4d"),
            grass((0, 820, wide, 1000), round(wide / 26), "#1f4638"), *(f'<circle cx="{x:.0f}" cy="{600 + i * 83 % 230}" r="13" fill="#ffe98a" opacity=".25"/>'
                                                                        f'<circle cx="{x:.0f}" cy="{600 + i * 83 % 230}" r="4.5" fill="#fff3b0"/>'
                                                                        for i, x in enumerate(spread(wide, 130, 7))))


@register_place
def evening(wide):
    return (sky(wide, 760, *DUSK), sun(round(wide / 2), 590, 70),
            *(cloud(round(wide * x), y, size, 0.35) for x, y, size in ((0.16, 380, 210), (0.82, 330, 240), (0.6, 460, 150))),
            woods(wide, 632, "#a67fa6", 5), land(wide, 650, "#8f6f9e"), land(wide, 710, "#6d6a8c", -20),
            row(("deciduous-tree",), wide, 630, 240, 520, 4, alpha=0.7), bushes(wide, 782, 44, "#64806a", 230, 3), land(wide, 790, "#5a7d5c"),
            grass((0, 830, wide, 1000), round(wide / 24), "#3c6146"), flowers(wide, 840, 975, 90, 6, ("#ffe3d0", "#e7b7d8")))


@register_place
def ice(wide):
    """Snow where no tree grows: the home of penguins."""
    bergs = "".join(f'<path d="M{x - 130:g} 660L{x - 70:g} {top + 60}L{x - 10:g} {top}L{x + 60:g} {top + 90}L{x + 130:g} 660Z" fill="#e9f5fc"/>'
                    f'<path d="M{x - 10:g} {top}L{x + 60:g} {top + 90}L{x + 130:g} 660H{x + 20:g}Z" fill="#bcdcf0"/>'
                    for x, top in zip(spread(wide, 330, 5), (430, 500, 460) * 9))
    return snow(wide, bergs)


@register_place
def snow(wide, behind=None):
    dice = random.Random(4)
    return (sky(wide, 760, "#a9cfe8", "#dcecf5", "#f6fafc"), woods(wide, 606, "#c3d6e4", 3) if not behind else "", land(wide, 620, "#cfe0ec"),
            behind or row(("evergreen-tree",), wide, 580, 290, 220, 3), land(wide, 740, "#e6f0f7"), land(wide, 800, "#f7fbfe", 16),
            *(f'<circle cx="{dice.uniform(0, wide):.0f}" cy="{dice.uniform(0, 900):.0f}" r="{dice.uniform(4, 9):.0f}" '
              f'fill="#fff"/>' for _ in range(round(wide / 18))))


@register_place
def desert(wide):
    return (sky(wide, 760, "#8fd3f4", "#fbe7c0", "#ffe0a3"), sun(round(wide * 0.7), 400, 64), land(wide, 640, "#f0bd72"),
            land(wide, 710, "#f4cc85", -30), row(("cactus",), wide, 690, 200, 460, 2), land(wide, 790, "#f7d99a"), sand(wide, 820),
            row(("rock",), wide, 870, 70, 500, 3))


@register_place
def space(wide):
    return (box(0, 0, wide, 1000, 0, "#171a45"), stars(wide, 2), stars(wide, 9), put("ringed-planet", 190, 420, 220),
            put("globe-showing-europe-africa", wide - 180, 480, 190), land(wide, 780, "#a9a3c9", 20),
            *(f'<ellipse cx="{x}" cy="{870 + i % 3 * 30}" rx="{50 + i % 2 * 20}" ry="{15 + i % 2 * 5}" fill="#8a84ad"/>'
              for i, x in enumerate(spread(wide, 230, 4))))


@register_place
def town(wide):
    houses = ("house", "office-building", "house-with-garden", "school", "hospital")
    return (sky(wide, 760), clouds(wide, 1), land(wide, 640, "#a5dbc4"),
            woods(wide, 616, "#b5dfd6", 4), *(put(houses[i % 5], x, 580, 290) for i, x in enumerate(spread(wide, 300, 8))),
            *(put("deciduous-tree", x, 630, 170) for x in range(338, round(wide), 300)), bushes(wide, 700, 34, "#6cb56a", 150, 6),
            box(0, 700, wide, 34, 0, "#d9d2c4"), box(0, 734, wide, 106, 0, "#7f8794"),
            *(box(x, 781, 80, 10, 4, "#fff") for x in range(30, round(wide), 180)),
            # The pavement is in front, so that characters don't stand on the road: children imitate what they see.
            box(0, 840, wide, 160, 0, "#e6dfd1"), box(0, 840, wide, 16, 0, "#c3b9a6"), box(0, 920, wide, 3, 0, "#cfc6b4"),
            *(f'<path d="M{x} 856L{x - 26} 1000" stroke="#cfc6b4" stroke-width="3"/>' for x in range(60, round(wide) + 40, 150)))


@register_place
def playground(wide):
    return (sky(wide, 760), clouds(wide, 2), land(wide, 640, "#a5dbc4"), woods(wide, 620, "#b5dfd6", 6), row(("deciduous-tree",), wide, 550, 280, 380, 3),
            bushes(wide, 712, 44, "#6cb56a", 200, 2), land(wide, 720, "#8ccf8c", 12), shadow(190, 776, 260), shadow(wide - 170, 770, 180),
            put("playground-slide", 190, 640, 290), put("carousel-horse", wide - 170, 670, 210),
            land(wide, 800, "#f1d9a0", 8), sand(wide, 830, "#d6b673"), row(("bucket", "soccer-ball", "kite"), wide, 900, 70, 360, 6))


# ---- Inside ----

def rug(x, y, width, colour):
    return "".join(f'<ellipse cx="{x:g}" cy="{y + down}" rx="{width * part:g}" ry="{width * 0.19 * part:g}" fill="{fill}"/>' for part, down, fill in (
        (0.51, 6, mix(colour, "#3a1800", 0.25)), (0.5, 0, colour), (0.43, 0, mix(colour, "#ffffff", 0.45)), (0.38, 0, colour)))


@register_place
def nursery(wide):
    """A bedroom at night, with space for a bed with a sleeping character."""
    view = sky(250, 250, *NIGHT), put("crescent-moon", 175, 80, 80), put("star", 70, 70, 26), hill([(0, 206), (120, 186), (250, 212)], "#2f5d4d", 260)
    twinkles = (put("star", wide * x, y, size, alpha=0.55) for x, y, size in ((0.46, 330, 30), (0.58, 420, 22), (0.72, 350, 34), (0.86, 440, 24), (0.93, 320, 28)))
    return room(wide, "#cfdcf7", "#d9a667", pane(90, 300, 250, 250, *view), *twinkles, rug(wide / 2, 890, wide * 0.64, "#e88fa8"),
                shadow(120, 752, 110), put("teddy-bear", 120, 690, 130))


@register_place
def bedtime(wide):
    return *nursery(wide), shadow(wide - 220, 790, 400), put("bed", wide - 230, 650, 400)


@register_place
def bedroom(wide):
    """The room of `bedtime` during the day."""
    view = sky(250, 250), hill([(0, 190), (120, 166), (250, 196)], "#74c163", 260), put("deciduous-tree", 186, 150, 100)
    return room(wide, "#dbe6fb", "#e0b06f", daylight(130, 230), pane(90, 300, 250, 250, *view), rug(wide / 2, 890, wide * 0.64, "#e88fa8"),
                shadow(120, 752, 110), put("teddy-bear", 120, 690, 130), shadow(wide - 220, 790, 400), put("bed", wide - 230, 650, 400))


@register_place
def kitchen(wide):
    view = sky(260, 200), hill([(0, 140), (140, 116), (260, 146)], "#74c163", 210), put("deciduous-tree", 200, 104, 90)
    shelf = (put(name, wide - 350 + 80 * i, 350, 76) for i, name in enumerate(("honey-pot", "jar", "teapot", "red-apple")))
    doors = (box(x + 20, 626, 150, 114, 10, "#ffffff") + box(x + 32, 638, 126, 90, 6, "none", 'stroke="#eadfc8" stroke-width="4"')
             + f'<circle cx="{x + 146}" cy="682" r="8" fill="#b9783c"/>' for x in range(0, round(wide), 190))
    tiles = (box(0, 524, wide, 56, 0, "#cfe8ec"), *(box(x, 524, 4, 56, 0, "#ffffff") for x in range(0, round(wide), 56)), box(0, 520, wide, 5, 0, "#ffffff"))
    squares = (box(x, y, 92, 60, 0, "#ffffff", 'opacity=".35"') for j, y in enumerate((760, 820, 880, 940)) for x in range(92 * (j % 2), round(wide), 184))
    return room(wide, "#ffe9c2", "#c9dbe2", *squares, daylight(150, 240), *tiles, pane(110, 290, 260, 200, *view),
                box(wide - 396, 398, 340, 18, 6, "#3a1800", 'opacity=".14"'), box(wide - 400, 390, 340, 18, 6, "#b9783c"), *shelf,
                box(0, 580, wide, 26, 6, "#d9965a"), box(0, 606, wide, 154, 0, "#f7f1e4"), box(0, 606, wide, 10, 0, "#3a1800", 'opacity=".1"'), *doors,
                put("pot-of-food", wide - 68, 530, 110), has_boards=False)


@register_place
def classroom(wide):
    chalk = "".join(f'<path d="{path}" fill="none" stroke="#e8f2ea" stroke-width="6" stroke-linecap="round" stroke-linejoin="round" opacity=".75"/>' for path in (
        f"M{wide / 2 - 196} 372l20 -44l20 44M{wide / 2 - 189} 358h26", f"M{wide / 2 + 150} 330q26 -8 26 12q0 14 -26 30h28", f"M{wide / 2 - 200} 530h400"))
    return room(wide, "#d8efe0", "#d9a667", box(wide / 2 - 234, 298, 480, 290, 16, "#3a1800", 'opacity=".14"'), box(wide / 2 - 240, 290, 480, 290, 16, "#b9783c"),
                box(wide / 2 - 224, 306, 448, 258, 8, "#2f6b57"), chalk, sideboard(26, 200), sideboard(wide - 256, 230), put("abacus", 124, 542, 140),
                put("globe-showing-americas", wide - 84, 556, 108), put("books", wide - 196, 564, 92))


@register_place
def art_room(wide):
    """A room with free space in the middle for an easel."""
    pinned = "".join(f'<g transform="rotate({turn} {wide - x} {y})">{box(wide - x - 58, y - 46, 124, 104, 6, "#3a1800", """opacity=".12" """)}'
                     f'{box(wide - x - 62, y - 52, 124, 104, 6, "#fffefa")}'
                     f'{put(drawing, wide - x, y + 4, 80)}<circle cx="{wide - x}" cy="{y - 42}" r="8" fill="{pin}"/></g>'
                     for drawing, x, y, turn, pin in (("sunflower", 250, 190, -5, "#cf3a2c"), ("sailboat", 104, 160, 4, "#1c6bb5"),
                                                      ("rainbow", 178, 316, 2, "#ffc93c")))
    pots = "".join(box(x - 22, 566, 44, 46, 8, colour) + box(x - 26, 560, 52, 12, 5, mix(colour, "#ffffff", 0.35)) for x, colour in (
        (wide - 250, "#e8503f"), (wide - 190, "#ffb52e"), (wide - 130, "#2f8fe0")))
    view = sky(220, 220), hill([(0, 150), (110, 128), (220, 156)], "#74c163", 230), put("deciduous-tree", 156, 112, 90)
    return room(wide, "#d8efe0", "#d9a667", daylight(110, 220), pane(70, 190, 220, 220, *view), pinned, sideboard(wide - 300, 260), pots,
                put("potted-plant", wide - 74, 556, 110), sideboard(30, 200, "#8fc7b5"), put("books", 110, 562, 100))


@register_place
def castle_hall(wide):
    columns = (box(x - 34, 0, 68, 760, 0, "#e2d6c3") + box(x - 48, 700, 96, 60, 8, "#cbb994") for x in (60, wide - 60))
    view = sky(200, 260), hill([(0, 190), (100, 170), (200, 196)], "#74c163", 270)
    return room(wide, "#bda8d6", "#c9b7a0", pane(wide / 2 - 100, 300, 200, 260, *view), *columns,
                f'<path d="M{wide / 2 - 70} 760H{wide / 2 + 70}L{wide / 2 + 190} 1000H{wide / 2 - 190}Z" fill="#c23b3b"/>',
                *(put("shield", x, 420, 130) for x in (wide * 0.25, wide * 0.75)))


@register_place
def attic(wide):
    """An attic with old things, on a rainy day."""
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
