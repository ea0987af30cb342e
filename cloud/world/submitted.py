"""Submitted books that wait for the editors: scenes with a line of text each."""
from kit import *
from illustrated import illustrated
from project import project

DUSK = dict(top="#6f6bc0", middle="#f4a07c", bottom="#ffe0a3")
NIGHT = dict(top="#141c4d", middle="#2b3f86", bottom="#5a6fb5")
SAND_COLOUR, WOOD, MEADOW, DARK = "#f0d58e", "#5fae6a", "#74c163", "#2f5d4d"


def land(colour, height=330):
    return hill([(0, height), (170, height - 22), (340, height + 8), (502, height - 16)], colour, 502)


def meadow(height=330, seed=1):
    return land(MEADOW, height) + grass((0, height + 20, 502, 420), 16, "#3f9140", seed) + "".join(
        put(flower, x, height + 64 - x % 9, 26) for flower, x in (("blossom", 40), ("tulip", 208), ("blossom", 470)))


def balloon(x, y, size, turn=0):
    """The balloon Pip, with a smile."""
    smile = (f'<g transform="translate({x} {y}) rotate({turn}) scale({size / 100})" fill="#5a1410"><circle cx="-9" cy="-20" r="3.4"/>'
             '<circle cx="9" cy="-20" r="3.4"/><path d="M-10 -9Q0 2 10 -9" fill="none" stroke="#5a1410" stroke-width="3.4" stroke-linecap="round"/></g>')
    return put("balloon", x, y, size, turn=turn) + smile


def friend(animal, x, size=1.0):
    """An animal that sits on the blanket."""
    fur = FUR[animal]
    return (f'<g transform="translate({x} 398) scale({size})"><ellipse cy="-34" rx="42" ry="40" fill="{fur}"/>'
            f'<ellipse cy="-26" rx="26" ry="28" fill="{mix(fur, "#ffffff", 0.5)}"/>'
            f'<ellipse cx="-28" cy="-2" rx="19" ry="10" fill="{mix(fur, "#3a1800", 0.14)}"/>'
            f'<ellipse cx="28" cy="-2" rx="19" ry="10" fill="{mix(fur, "#3a1800", 0.14)}"/></g>'
            + put(animal, x, 398 - 104 * size, 100 * size))


def owl(x, size=1.0):
    return put("owl", x, 398 - 62 * size, 128 * size)


STARS = "".join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="#fff6c9"/>' for x, y, r in (
    (60, 60, 3), (130, 120, 2), (210, 48, 3), (290, 110, 2), (330, 40, 2), (460, 170, 3), (90, 190, 2), (250, 180, 2)))
BLANKET = ('<path d="M70 384H432L484 426H18Z" fill="#e2574c"/><path d="M150 384L122 426M252 384V426M352 384L380 426M46 404H456" '
           'stroke="#fff" stroke-width="7" opacity=".75"/>')


def night(*scene):
    return (sky(502, 400, **NIGHT), STARS, glow(404, 86, 110), '<circle cx="404" cy="86" r="42" fill="#fff1b8"/>',
            '<circle cx="390" cy="76" r="8" fill="#f1dc93"/><circle cx="418" cy="98" r="11" fill="#f1dc93"/>',
            land(DARK), *(put("evergreen-tree", x, 300, 90, alpha=0.55) for x in (30, 78, 470)), BLANKET, *scene)


# user name, title, author, description, category, kind of book, and for each page the scenes with their texts
STORIES = [
    ("anna", "The Red Balloon", "Anna Silva", "A balloon wants to see the sea.", "AnimalTales", "Single Panel Book", [
        [((sky(502, 360), sun(70, 70, 28), cloud(350, 110, 130), land(WOOD, 300), put("ferris-wheel", 120, 226, 200), meadow(),
           put("circus-tent", 400, 292, 150), balloon(260, 190, 120)),
          "Pip the balloon lived at the fair. He had never seen the sea.")],
        [((sky(502, 400), cloud(110, 110, 140), cloud(420, 190, 120), land(WOOD, 350), put("ferris-wheel", 60, 330, 70), meadow(370, 2),
           put("leaf-fluttering-in-wind", 120, 250, 80), put("leaf-fluttering-in-wind", 430, 270, 60), balloon(270, 170, 170, 14)),
          "One windy morning his string slipped loose. Up he went!")],
        [((sky(502, 380), cloud(390, 80, 120), land(WOOD, 320), *(put("evergreen-tree", x, y, size) for x, y, size in (
            (40, 300, 130), (120, 322, 110), (450, 300, 150))), meadow(370, 3), put("deciduous-tree", 350, 290, 210),
           put("owl", 352, 254, 84), balloon(180, 160, 140, -8)),
          "In the woods he met an owl. “Just follow the river,” she said.")],
        [((sky(502, 340), cloud(120, 100, 130), land(WOOD, 280), meadow(300, 4),
           '<path d="M250 286Q200 326 260 356T130 440H430Q390 380 336 350T272 286Z" fill="#4bb0d6"/>',
           put("duck", 250, 386, 64), put("duck", 312, 392, 40), put("sheaf-of-rice", 60, 340, 90), balloon(340, 150, 150, 10)),
          "The river grew wide and blue, and the air smelled of salt.")],
        [((sky(502, 330, **DUSK), sun(250, 280, 40), '<rect y="290" width="502" height="212" fill="#3fa3c9"/>', land(SAND_COLOUR, 400),
           put("sailboat", 400, 270, 100), put("dolphin", 110, 320, 100), put("spiral-shell", 420, 396, 34), put("crab", 330, 398, 44),
           put("dove", 90, 110, 60), put("dove", 420, 90, 46, flip=True), balloon(250, 150, 150)),
          "And there it was, the sea! Pip danced with the gulls until sunset.")],
    ]),
    ("tallowin", "Night Picnic", "Tallowin", "Five friends, one blanket and the moon.", "HumorTales", "Comic Book", [
        [(night(friend("fox", 250, 1.25)), "The moon is up. Who is hungry?"),
         (night(friend("bear", 180, 1.25), put("honey-pot", 350, 360, 90)), "Bear brings honey."),
         (night(friend("rabbit-face", 180, 1.2), put("carrot", 330, 380, 70), put("carrot", 386, 376, 70, turn=30)), "Rabbit brings carrots."),
         (night(owl(180, 1.3), put("red-paper-lantern", 350, 340, 120)), "Owl brings a lamp.")],
        [(night(friend("mouse-face", 250)), "Mouse has nothing to bring."),
         (night(friend("mouse-face", 200, 1.25), put("ph:music-notes-fill", 350, 250, 90, "#ffe9a8"),
                put("ph:music-note-fill", 430, 300, 60, "#ffe9a8")), "But Mouse can sing!"),
         (night(friend("fox", 110), friend("bear", 250, 1.1), friend("rabbit-face", 390)), "Everybody forgets to eat."),
         (night(friend("fox", 70, 0.8), friend("bear", 168, 0.9), friend("mouse-face", 258, 0.7), friend("rabbit-face", 342, 0.8),
                owl(434, 0.85)), "That was the best dish of all.")],
    ]),
]

BOOKS = [(*about, illustrated(about[1], pages)) for *about, pages in STORIES]


def give(world):
    for user, title, author, description, category, kind, pages in BOOKS:
        name = title.replace(" ", "_")
        files = {**project(title, author, description, category, kind, pages), **world.pictures(title, sharp=False)}
        world.record("ComicsCreated" if kind == "Comic Book" else "BooksCreated", name, username=user, title=title,
                     description=description, category=category, language="en", bookType=kind, bookVersion=1, isFree=True,
                     status="Uploaded", comments="", bookXml=world.archive(f"/submitted-{name}.zip", files))
