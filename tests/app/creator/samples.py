"""Writes a book of each type, with all kinds of elements, for a test of the app. The imported
module `project` also writes some of the books that come with the services. Usage: samples.py FOLDER"""
import pathlib
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parents[3] / "cloud/world/tools"))
from project import character, image, moves, project, wide, words  # noqa: E402

MOVING = [image("Assets/Farm/cow.png", 100.5, 118, 0.75, effect=moves("Fly", (100, -3.25), 2500, 300, (1, 0.5), 2)),
          character("Fox", "walk", 200, 400, (-0.5, 0.5), effect=moves("run", (60, 0)))]
STILL = [image("Project/me & you.jpg", 251, 251, (-1, 1), turn=-12.5, alpha=0.4, pinned=True),
         character("Fox", "sit", 100, 300, 0.3), character("Owl", "fly", 140, 300),
         words('"Salt & <pepper>"\nsaid the fox', 250, 60.4, size="para1", colour=(1, 0.5, 0))]

BOOKS = {
    "Comic": ("Comic Book", [[STILL, MOVING, wide(*STILL, *MOVING)], [wide(*MOVING), [], STILL], []]),
    "Panels": ("Single Panel Book", [[STILL + MOVING], []]),
    "Card": ("Greeting", [[STILL[:1] + STILL[3:] + MOVING[:1]]]),
}
for name, (kind, pages) in BOOKS.items():
    folder = pathlib.Path(sys.argv[1], name)
    folder.mkdir(parents=True)
    for file, text in project(name, "Anna", "All of it", "Others", kind, pages).items():
        (folder / file).write_text(text)
