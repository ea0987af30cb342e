#!/usr/bin/env python3
"""Draws the app's pictures from the tables in tables/.

build.py FOLDER                     all pictures, below FOLDER; name@2x.png has twice the resolution
build.py --sheet OUT.png [PATTERN]  all pictures whose path fits the pattern, side by side, to look at
build.py --find OUT.png PATTERN     the drawings whose name fits the pattern ("*cat*", "ph:*-fill"), to choose from
"""
import argparse
import fnmatch
import hashlib
import importlib
import pathlib

from kit.album import Picture, album, files
from kit.canvas import VERSION, save
from kit.drawings import names, put
from kit.finished import update
from kit.letters import font_file
from kit.sheet import sheet

here = pathlib.Path(__file__).parent


def main():
    arguments = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    arguments.add_argument("--sheet", type=pathlib.Path, metavar="OUT.png")
    arguments.add_argument("--find", type=pathlib.Path, metavar="OUT.png")
    arguments.add_argument("what", nargs="?", help="FOLDER or PATTERN")
    given = arguments.parse_args()
    if given.find:
        return save(sheet([sample(name) for name in names(given.what or "*")]), given.find)
    for table in sorted(here.glob("tables/*.py")):
        importlib.import_module(f"tables.{table.stem}")
    if given.sheet:
        save(sheet([p for p in album.values() if fnmatch.fnmatch(p.path, given.what or "*")]), given.sheet)
    elif given.what:
        build(pathlib.Path(given.what))
    else:
        arguments.error("say where the pictures go")


def sample(name):
    return Picture(name, 90, 90, put(name, 45, 45, 84, "#ffffff"))


def build(folder):
    tools = hashlib.sha256(font_file() + VERSION.encode()).hexdigest()
    drawn, sources = {}, dict(files)
    for picture in album.values():
        svg = picture.svg()
        for scale in picture.scales:
            name = pathlib.PurePath(picture.path)
            name = str(name if scale == 1 else name.with_stem(name.stem + "@2x"))
            drawn[name] = picture, scale
            sources[name] = f"{tools} {scale} {svg}"

    def make(name, target):
        if name in files:
            target.write_text(files[name])
        else:
            picture, scale = drawn[name]
            save(picture, target, scale)

    update(folder, "pictures", sources, make)


if __name__ == "__main__":
    main()
