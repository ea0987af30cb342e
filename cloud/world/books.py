"""The store's books."""
from kit import *
from store import publish

# A page each: who says it, and what
SOUNDS = [("cow", "moo"), ("duck", "quack"), ("ewe", "baa"), ("rooster", "cock-a-doodle-doo")]
ONE_FRAME = '<frame num="1" x="10" y="10" w="1004" h="1004"/>'


def farm(*scene):
    return (sky(1024, 700), sun(150, 150, 60), cloud(760, 200, 260), hill([(0, 640), (340, 600), (700, 650), (1024, 610)], "#74c163", 1024),
            *scene)


def line(text):
    size, lines = fit(text, 840, 130, 60)
    return box(60, 834, 904, 150, 40, "#fffdf4") + write(lines, 512, 909, size, "#3a2a1a")


picture("pages/page0.jpg", 1024, 1024, *farm(put("cow", 512, 600, 480), write(["Who says moo?"], 512, 330, 110, "#3a2a1a")))
for page, (animal, sound) in enumerate(SOUNDS, 1):
    name = {"ewe": "sheep"}.get(animal, animal)
    picture(f"pages/page{page}.jpg", 1024, 1024, *farm(put(animal, 512, 560, 480), line(f"“{sound.capitalize()}!” says the {name}.")))
picture("icon.jpg", 150, 150, sky(150, 110), hill([(0, 100), (80, 92), (150, 100)], "#74c163", 150), put("cow", 75, 82, 110), scales=(1,))


def give(world):
    pages = "".join(f'<page num="{page}">{ONE_FRAME}</page>' for page in range(1, len(SOUNDS) + 1))
    publish(world, "Who_Says_Moo", {"coordinates.xml": f"<book>{pages}</book>", **world.pictures("pages", "pages")},
            (world.drawn / "icon.jpg").read_bytes(), title="Who Says Moo?", author="Tallowin", category="EarlyReading",
            description="Four animals of the farm and what they say.")
