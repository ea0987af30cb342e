"""The look of a course's screens. A page has up to eight topics, each with a title below its picture. The
items of a topic hang from two clotheslines, four on each."""
from typing import Callable, NamedTuple

from kit import BLUE, CHILD, PAPER, YELLOW, box, cloud, curve, fade, glow, hill, key, mix, paper, picture, put, reader, sky, stand, sun

TOPICS = [(512 + x, 342 + y) for x, y in ((-425, -50), (-290, 140), (-240, -180), (-80, -10), (100, 30), (220, -190), (270, 110),
                                          (430, -80))]
ITEMS = [(512 + x, 342 + y) for y in (-120, 130) for x in (-340, -120, 100, 320)]


class Look(NamedTuple):
    ground: Callable  # ground(), the background behind the topics
    spot: Callable    # spot(x, y), the scenery behind a topic's picture at x, y
    way: tuple        # colour, width and dashes of the path between topics
    room: Callable    # the background of the items
    colour: str = CHILD


def way(topics, colour, width, dashes):
    """The path through the topics, as far as the last one."""
    return (f'<path d="{curve([(x, y + 46) for x, y in TOPICS[:topics]])}" fill="none" stroke="{colour}" stroke-width="{width}" '
            f'stroke-dasharray="{dashes}" stroke-linecap="round" opacity=".85"/>')


def line(y):
    """A clothesline, with a peg for each item."""
    sag = f"M-10 {y - 46}Q512 {y + 12} 1034 {y - 46}"
    return (f'<path d="{sag}" fill="none" stroke="#3a2610" stroke-width="7" opacity=".14" transform="translate(3 8)"/>'
            f'<path d="{sag}" fill="none" stroke="#a8743f" stroke-width="5"/>'
            + "".join(box(x - 6, y - 34, 12, 40, 5, "#e0a45c", 'stroke="#a8743f" stroke-width="2"') for x, _ in ITEMS[:4]))


def draw(folder, look, friends, topics):
    """Draws the pictures of a course's screens. `friends`: the figures on the course's tile in the list of
    classrooms; `topics`: the number of topics."""
    for page, left in enumerate(range(topics, 0, -len(TOPICS)), 1):
        if page == 1 or left < len(TOPICS):
            picture(f"{folder}/Images/{f'page{page}_' if page > 1 else ''}contentlayout.png", 1024, 684, look.ground(), way(left, *look.way))
    # Draws the scenery for all eight places. On each page, the app shows it only at places that have a topic.
    for number, (x, y) in enumerate(TOPICS, 1):
        picture(f"{folder}/Images/place{number}.png", 260, 260, f'<g transform="translate({130 - x} {130 - y})">', look.spot(x, y), "</g>")
    picture(f"{folder}/Images/topiclayout.png", 1024, 684, look.room(), *(line(y - 90) for y in (ITEMS[0][1], ITEMS[4][1])),
            reader("fox", 330, 676, 70, BLUE), reader("rabbit-face", 694, 676, 68, YELLOW))
    picture(f"{folder}/Images/topic_name.png", 560, 72, key(560, 72, look.colour, 30))
    picture(f"{folder}/Images/content_title_bg.png", 210, 60, paper(210, 60, PAPER, 18))
    picture(f"{folder}/Images/frame.png", 180, 180, paper(180, 180, PAPER, 30))
    picture(f"{folder}/Images/classroomphoto.png", 150, 150,
            box(0, 0, 150, 150, 30, "#ffffff"), f'<clipPath id="edge">{box(6, 6, 138, 138, 24, "#fff")}</clipPath><g clip-path="url(#edge)">',
            sky(150, 150), hill([(0, 104), (70, 92), (150, 108)], "#74c163", 150), *friends, "</g>")


# ---- Islands in a warm sea ----

def sea():
    define, water = fade("#a6e3f0", "#4bb0d6")
    waves = "".join(f'<path d="M{x} {y}q10 -9 20 0t20 0" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity=".55"/>'
                    for x, y in ((60, 130), (420, 110), (560, 250), (330, 360), (700, 330), (880, 470), (60, 480), (420, 560),
                                 (640, 600), (200, 620)))
    return (f'{define}<rect width="1024" height="684" fill="{water}"/>' + waves + put("sailboat", 420, 70, 84)
            + put("spouting-whale", 400, 590, 92) + put("dolphin", 925, 530, 80))


def island(x, y):
    return (f'<ellipse cx="{x}" cy="{y + 66}" rx="104" ry="36" fill="#2f86ad" opacity=".4"/>'
            f'<ellipse cx="{x}" cy="{y + 54}" rx="96" ry="36" fill="#f0d58e"/><ellipse cx="{x}" cy="{y + 44}" rx="82" ry="28" fill="#74c163"/>'
            + put("palm-tree", x - 68, y + 8, 74))


def beach():
    return (sky(1024, 470) + sun(930, 90, 34) + cloud(190, 250, 170, .8) + cloud(820, 330, 150, .7)
            + '<rect y="440" width="1024" height="244" fill="#5fc0de"/><rect y="440" width="1024" height="10" fill="#fff" opacity=".4"/>'
            + hill([(0, 590), (300, 560), (700, 600), (1024, 560)], "#f0d58e") + put("crab", 110, 640, 50) + put("spiral-shell",
                                                                                                                 905, 628, 40))


# ---- A meadow with clearings ----

def meadow():
    return (sky(1024, 200) + sun(520, 66, 30) + cloud(150, 100, 120) + cloud(860, 70, 120)
            + hill([(0, 120), (220, 86), (520, 120), (800, 84), (1024, 116)], "#9ad586")
            + hill([(0, 250), (300, 226), (640, 262), (1024, 220)],
                   "#86cb74") + hill([(0, 430), (360, 470), (700, 420), (1024, 460)], "#74c163")
            + "".join(stand(name, x, y, size) for name, x, y, size in (
                ("deciduous-tree", 420, 200, 110), ("evergreen-tree", 570, 196, 100), ("evergreen-tree", 624, 206, 84),
                ("deciduous-tree", 930, 560, 120),
                ("tulip", 470, 560, 44), ("blossom", 520, 590, 36), ("tulip", 60, 520, 40), ("hedgehog", 380, 610, 60),
                ("rabbit", 640, 590, 64))))


def clearing(x, y):
    return (f'<ellipse cx="{x}" cy="{y + 52}" rx="102" ry="38" fill="#4f9a48" opacity=".45"/>'
            f'<ellipse cx="{x}" cy="{y + 46}" rx="96" ry="34" fill="#d6efb0"/>'
            + put("blossom", x - 84, y + 36, 26) + put("tulip", x + 84, y + 28, 30))


def garden():
    return (sky(1024, 600) + sun(930, 90, 34) + cloud(160, 250, 150, .8) + cloud(860, 330, 170, .8)
            + hill([(0, 570), (300, 545), (700, 585), (1024, 550)], "#74c163")
            + stand("tulip", 50, 668, 50) + stand("sunflower", 960, 650, 76) + put("butterfly", 905, 480, 40))


# ---- Above the clouds ----

def heights():
    return (sky(1024, 684, "#5db5ea", "#a9def6", "#ffeecb") + sun(930, 560, 40) + "".join(
        f'<path d="M-40 {700 + 16 * i}Q512 {60 + 16 * i} 1064 {700 + 16 * i}" fill="none" stroke="{colour}" stroke-width="17" opacity=".5"/>'
        for i, colour in enumerate(("#e2574c", "#ff9d42", "#ffd54f", "#7cc46a", "#4b9fe0", "#8d6fd0")))
            + put("kite", 440, 80, 84) + put("dove", 905, 130, 50) + put("small-airplane", 160, 62, 80) + put("balloon", 410, 590,
                                                                                                            70))


def resting_cloud(x, y):
    return cloud(x, y + 92, 220)


def sky_room():
    return (sky(1024, 684, "#5db5ea", "#a9def6", "#ffeecb") + cloud(140, 270, 170, .8) + cloud(900, 320, 150, .8)
            + cloud(120, 690, 320) + cloud(420, 700, 360) + cloud(740, 696, 340) + cloud(980, 690, 260) + put("parrot", 960, 590,
                                                                                                              70))


# ---- From planet to planet ----

STARS = [(37 * i % 1024, (61 * i + i * i * 7) % 684, 1.5 + i % 3) for i in range(1, 90)]


def stars():
    return "".join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="#fff6c9"/>' for x, y, r in STARS)


def space():
    return (sky(1024, 684, "#1c2260", "#3d3f92", "#7d5fb2") + stars() + put("rocket", 430, 84, 92) + put("comet", 930, 590, 70)
            + put("satellite", 410, 600, 64) + put("flying-saucer", 160, 64, 72))


def planet(x, y):
    colour = ("#ff9d42", "#5fc0de", "#e57fa0", "#7cc46a", "#ffc93c", "#a98be0", "#f08a6b", "#5ab8a8")[TOPICS.index((x, y))]
    return (glow(x, y + 10, 120) + f'<circle cx="{x}" cy="{y + 10}" r="84" fill="{colour}"/><circle cx="{x - 10}" cy="{y}" r="70" fill="{mix(colour, "#ffffff", .22)}"/>'
            f'<ellipse cx="{x}" cy="{y + 26}" rx="118" ry="20" fill="none" stroke="#fff3c4" stroke-width="7" opacity=".75"/>')


def moon_room():
    return (sky(1024, 684, "#1c2260", "#3d3f92", "#7d5fb2") + stars() + put("globe-showing-europe-africa", 980, 290, 66)
            + hill([(0, 600), (300, 570), (700, 610), (1024, 575)], "#c9c6dd") + stand("astronaut", 960, 660, 84))


# ---- A desk with a large sheet, for those who draw comics ----

def desk():
    define, wood = fade("#d9a066", "#b97a45")
    boards = "".join(f'<path d="M0 {y}H1024" stroke="#9a6233" stroke-width="3" opacity=".4"/>' for y in range(80, 684, 120))
    return (f'{define}<rect width="1024" height="684" fill="{wood}"/>' + boards + box(-20, 34, 1064, 628, 0, "#3a2610",
                                                                                      'opacity=".2"')
            + box(-20, 24, 1064, 628, 0, "#fffdf4") + "".join(
                f'<path d="M{x} 24V652" stroke="#bfe0ee" stroke-width="1.5"/>' for x in range(32, 1024, 32)) + "".join(
                f'<path d="M0 {y}H1024" stroke="#bfe0ee" stroke-width="1.5"/>' for y in range(56, 652, 32))
            + put("pencil", 430, 88, 84) + put("artist-palette", 930, 585, 92) + put("crayon", 410, 590, 70) + put("straight-ruler", 150, 76, 78))


def panel(x, y):
    """A frame of a comic, slightly tilted. The app draws the topic's title over its lower edge."""
    turn = (x * 7 + y) % 9 - 4
    return (f'<g transform="rotate({turn} {x} {y})">' + box(x - 66, y - 58, 138, 134, 4, "#3a2610", 'opacity=".18"')
            + box(x - 70, y - 62, 140, 134, 3, "#ffe9ae", 'stroke="#47301c" stroke-width="5"')
            + f'<path d="M{x} {y}' + "".join(f'M{x} {y}L{x + a} {y + b}' for a,
                                             b in ((-66, -40), (-30, -58), (40, -58), (66, -30), (66, 40), (-66, 40)))
            + '" stroke="#ffc93c" stroke-width="9" opacity=".8"/></g>')


def studio():
    define, wood = fade("#fdf0d2", "#f3d7a4")
    return (f'{define}<rect width="1024" height="684" fill="{wood}"/><rect y="610" width="1024" height="74" fill="#b97a45"/><rect y="610" width="1024" height="9" fill="#d9a066"/>'
            + put("books", 60, 632, 70) + put("potted-plant", 965, 572, 84))


ISLANDS = Look(sea, island, ("#fff", 10, "2 24"), beach)
MEADOW = Look(meadow, clearing, ("#f3deb0", 26, "1 0"), garden)
CLOUDS = Look(heights, resting_cloud, ("#fff", 9, "2 22"), sky_room)
PLANETS = Look(space, planet, ("#ffe9a8", 7, "2 20"), moon_room)
DESK = Look(desk, panel, ("#cf3a2c", 7, "20 16"), studio)
