"""Third-party drawings: Noto's illustrations ("fox") and Phosphor's symbols in a single colour ("ph:copy-fill"). Their npm
packages are downloaded once. LICENCES.txt has the licences."""
import contextlib
import functools
import json
import os
import pathlib
import re
import sqlite3
import subprocess
import tarfile
import tempfile

from kit import finished

PACKAGES = {"noto": "1.2.9", "ph": "1.2.2"}

# The red cross, and a white cross on red, are protected signs: the hospital gets a green one, and the helmet none.
REPAINTED = {"hospital": ("#dd0c26", "#2f9e5b"), "rescue-workers-helmet": ("#fafafa", "#f44336")}

cache = finished.cache / "pictures"


@functools.cache
def collection(prefix):
    """Opens the database of a package, downloading it first if necessary. The database avoids reading thousands of
    drawings when only a few are needed."""
    package = f"@iconify-json/{prefix}@{PACKAGES[prefix]}"
    database = cache / f"{prefix}-{PACKAGES[prefix]}.db"
    if not database.exists():
        database.parent.mkdir(parents=True, exist_ok=True)
        with tempfile.TemporaryDirectory(dir=database.parent) as folder:
            if subprocess.run(["npm", "pack", "--silent", package], cwd=folder, stdout=subprocess.DEVNULL).returncode:
                raise SystemExit(f"pictures: npm can't fetch {package}. Is there a network? `npm pack {package}` says more")
            archive, = pathlib.Path(folder).glob("*.tgz")
            with tarfile.open(archive) as files:
                pack(json.load(files.extractfile("package/icons.json")), f"{folder}/drawings.db")
            os.replace(f"{folder}/drawings.db", database)
    return sqlite3.connect(database, check_same_thread=False)


def pack(given, file):
    icons = given["icons"]
    called = {name: alias["parent"] for name, alias in given["aliases"].items()} | {name: name for name in icons}
    with contextlib.closing(sqlite3.connect(file)) as drawings, drawings:
        drawings.execute("CREATE TABLE drawing (name PRIMARY KEY, called, body, side)")
        drawings.executemany("INSERT INTO drawing VALUES (?, ?, ?, ?)",
                             [(name, icon, icons[icon]["body"], given["width"]) for name, icon in called.items()])


@functools.cache
def drawing(name):
    """Returns the SVG elements of a drawing, and the side length of their square."""
    prefix, _, icon = name.rpartition(":")
    found = collection(prefix or "noto").execute("SELECT called, body, side FROM drawing WHERE name = ?", [icon]).fetchone()
    if not found:
        raise ValueError(f"there is no drawing called {name}")
    called, body, side = found
    if called in REPAINTED:
        body = body.replace(*REPAINTED[called])
    # Several drawings use the same ids for different gradients, so the name of the drawing is put before each id.
    return re.sub(r'(id="|url\(#|href="#)', lambda start: start[0] + called + "-", body), side


def names(pattern):
    """Returns the names of all drawings that match a pattern such as "*cat*" or "ph:arrow-*"."""
    prefix, _, icon = pattern.rpartition(":")
    start = f"{prefix}:" if prefix else ""
    return [start + name for name, in collection(prefix or "noto").execute(
        "SELECT name FROM drawing WHERE name = called AND name GLOB ? ORDER BY rowid", [icon])]


class Drawing(str):
    """A text of SVG elements that also knows their position. Joined with other texts, it becomes a normal
    text without a position."""
    def __new__(cls, elements, x, y, size, turn):
        made = super().__new__(cls, elements)
        made.x, made.y, made.size, made.turn = x, y, size, turn
        return made


def character_attribute(name, x, y, width, height):
    """Returns an attribute that marks a character around x, y. It isn't painted; books use it to make the character respond to touches."""
    return f' who="{name} {x:g} {y:g} {width:g} {height:g}"'


def put(name, x, y, size, colour="#000", flip=False, turn=0, alpha=1):
    """Returns a drawing of this size, centred at x, y. The colour only applies to symbols."""
    body, side = drawing(name)
    scale = size / side
    mirrored = -scale if flip else scale
    # The inner svg element clips drawings that extend beyond their edges.
    return Drawing(f'<g transform="translate({x:g} {y:g}) rotate({turn:g}) scale({mirrored:g} {scale:g}) '
                   f'translate({-side / 2:g} {-side / 2:g})" color="{colour}" opacity="{alpha:g}"{character_attribute(name, side / 2, side / 2, side, side)}>'
                   f'<svg width="{side}" height="{side}">{body}</svg></g>', x, y, size, turn)
