"""Drawings by other people, fetched once by package name: Noto's illustrations ("fox") and Phosphor's one-coloured
symbols ("ph:copy-fill"). The licences stand in LICENCES.txt."""
import fnmatch
import functools
import json
import os
import pathlib
import re
import subprocess
import tarfile
import tempfile

from kit import finished

PACKAGES = {"noto": "1.2.9", "ph": "1.2.2"}

cache = finished.cache / "pictures"


@functools.cache
def load(prefix):
    package = f"@iconify-json/{prefix}@{PACKAGES[prefix]}"
    kept = cache / f"{prefix}-{PACKAGES[prefix]}.json"
    if not kept.exists():
        kept.parent.mkdir(parents=True, exist_ok=True)
        with tempfile.TemporaryDirectory(dir=kept.parent) as folder:
            subprocess.run(["npm", "pack", "--silent", package], cwd=folder, check=True, stdout=subprocess.DEVNULL)
            archive, = pathlib.Path(folder).glob("*.tgz")
            with tarfile.open(archive) as files:
                icons = files.extractfile("package/icons.json").read()
            (pathlib.Path(folder) / "icons.json").write_bytes(icons)
            os.replace(pathlib.Path(folder) / "icons.json", kept)
    return json.loads(kept.read_bytes())


@functools.cache
def drawing(name):
    """The SVG elements of a drawing and the side of the square that they fill."""
    prefix, _, icon = name.rpartition(":")
    drawings = load(prefix or "noto")
    icon = drawings["aliases"].get(icon, {}).get("parent", icon) if icon not in drawings["icons"] else icon
    if icon not in drawings["icons"]:
        raise ValueError(f"there is no drawing called {name}")
    body = drawings["icons"][icon]["body"]
    # Several drawings use the same ids for different gradients.
    body = re.sub(r'(id="|url\(#|href="#)', lambda start: start[0] + icon + "-", body)
    return body, drawings["width"]


def names(pattern):
    """The names of all drawings that fit a pattern such as "*cat*" or "ph:arrow-*"."""
    prefix, _, icon = pattern.rpartition(":")
    start = f"{prefix}:" if prefix else ""
    return [start + name for name in load(prefix or "noto")["icons"] if fnmatch.fnmatch(name, icon)]


def put(name, x, y, size, colour="#000", flip=False, turn=0, alpha=1):
    """A drawing of the given size with its centre at x, y. Only symbols take the colour."""
    body, side = drawing(name)
    scale = size / side
    mirrored = -scale if flip else scale
    # The inner svg element cuts off what some drawings have beyond their edges.
    return (f'<g transform="translate({x:g} {y:g}) rotate({turn:g}) scale({mirrored:g} {scale:g}) '
            f'translate({-side / 2:g} {-side / 2:g})" color="{colour}" opacity="{alpha:g}">'
            f'<svg width="{side}" height="{side}">{body}</svg></g>')
