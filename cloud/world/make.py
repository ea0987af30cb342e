#!/usr/bin/env python3
"""Makes the files that a new service starts with.  make.py PICTURES FOLDER: the folder of the picture build, and where to."""
import pathlib
import sys
import zipfile

pictures, target = map(pathlib.Path, sys.argv[1:3])
sys.path.insert(0, str(pictures))
import build as drawing  # noqa: E402
from kit import album, picture  # noqa: E402

import course  # noqa: E402
from project import image, project, words  # noqa: E402
from stories import STORIES  # noqa: E402

LINE = '<rect x="16" y="422" width="470" height="68" rx="18" fill="#fffdf4" opacity=".94"/>'


def pack(name, files):
    """An archive that is the same whenever it is made of the same files."""
    with zipfile.ZipFile(target / name, "w", zipfile.ZIP_DEFLATED) as archive:
        for path, content in sorted(files.items()):
            archive.writestr(zipfile.ZipInfo(path), content, zipfile.ZIP_DEFLATED)


def illustrated(title, pages):
    """Draws a story's scenes, and gives its pages with them."""
    number = 0
    for page in pages:
        panels = []
        for scene, text in page:
            number += 1
            picture(f"{title}/p{number}.jpg", 502, 502, *scene, LINE)
            panels.append([image(f"Project/p{number}.jpg", 251, 251), words(text, 251, 456)])
        yield panels


books = [(story, list(illustrated(story[0], story[5]))) for story in STORIES]
course.draw()
drawing.build(target / "drawn")

for (title, *about, _), pages in books:
    drawn = target / "drawn" / title
    own = {file.name: file.read_bytes() for file in drawn.iterdir() if "@2x" not in file.name}
    pack(title.replace(" ", "_") + ".zip", {**project(title, *about, pages), **own})

content = {"content_org.xml": course.description(), "grades.xml": course.grades()}
for file in (target / "drawn" / "Images").iterdir():
    content["Images/" + file.name] = file.read_bytes()
for _, _, _, _, activities in course.TOPICS:
    for folder, title, _, task, kind in activities:
        for name, text in project(folder.replace("_", " "), "Anonymous", task, "Others", kind, [[[words(task, 251, 60)]]]).items():
            content[f"{folder}/{name}"] = text
pack("content_org.zip", {"content_org/" + name: text for name, text in content.items()})
(target / "done").touch()
