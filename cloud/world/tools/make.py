#!/usr/bin/env python3
"""Builds one kind of the bundled content, such as the courses: its files for the web server, and the list of
its database records.

make.py KIND.py PICTURES FOLDER: the file that defines this kind, such as courses.py; the repository's
folder pictures/; and the target folder.
"""
import hashlib
import io
import json
import pathlib
import runpy
import sys
import zipfile

kind, pictures, target = map(pathlib.Path, sys.argv[1:4])
sys.path[1:1] = [str(kind.parent), str(pictures), str(pictures.parent / "sounds")]
import build as drawing  # noqa: E402
from kit.finished import replace  # noqa: E402

used = [kind]  # the sources of this kind; changes to them rebuild it


class World:
    name = kind.stem
    drawn = target / "drawn" / kind.stem  # the folder for the pictures that the kind's file defines

    def __init__(self):
        self.files, self.records = {}, []

    def serve(self, path, content):
        """Stores a file for the web server under a path such as "/VYP/packs/Farm.zip", and returns that path.
        The content is bytes, a text, or a file of the repository."""
        if not path.startswith(("/VYP/", "/VYPCompete/", "/tutorials/", "/submitted-")):
            raise ValueError(f"{path} is not a path that the app uses")
        if path in self.files:
            raise ValueError(f"{path} is defined twice")
        if isinstance(content, pathlib.Path):
            used.append(content)
            content = content.read_bytes()
        elif isinstance(content, str):
            content = content.encode()
        self.files[path] = hashlib.md5(content).hexdigest()
        write(target / "web" / path[1:], content)
        return path

    def archive(self, path, files):
        """Packs the files {name: content} into a zip archive, stores it for the web server, and returns its
        path. Equal files result in an equal archive."""
        packed = io.BytesIO()
        with zipfile.ZipFile(packed, "w") as archive:
            for name, content in sorted(files.items()):
                small = name.endswith((".png", ".jpg", ".mp3"))
                archive.writestr(zipfile.ZipInfo(name), content, zipfile.ZIP_STORED if small else zipfile.ZIP_DEFLATED)
        return self.serve(path, packed.getvalue())

    def pictures(self, folder="", below="", sharp=True):
        """Returns the pictures that the kind's file has drawn in `folder`, as {name: content} for `archive`. In
        the archive they are in the folder `below`. `sharp`: whether to include those at twice the resolution."""
        start = self.drawn / folder
        return {str(below / file.relative_to(start)): file.read_bytes() for file in sorted(start.rglob("*.*g"))
                if sharp or "@2x" not in file.name}

    def record(self, cls, id, **fields):
        """Adds an object to the database of every installation, from its next start on."""
        for value in fields.values():
            if isinstance(value, str) and value.startswith("/VYP") and value not in self.files:
                raise ValueError(f"{cls} {id} refers to {value}, which doesn't exist")
        self.records.append({"class": cls, "objectId": id, "fields": fields})


def write(file, content):
    """Replaces the file atomically, since running services may be reading it."""
    if file.exists() and file.read_bytes() == content:
        return
    file.parent.mkdir(parents=True, exist_ok=True)
    replace(file, content)


made = runpy.run_path(str(kind))
drawing.build(World.drawn)
world = World()
made.get("give", lambda world: None)(world)

listed = target / f"{kind.stem}.json"
before = json.loads(listed.read_text())["files"] if listed.exists() else {}
for path in before.keys() - world.files.keys():
    (target / "web" / path[1:]).unlink(missing_ok=True)
source = pictures.parent.resolve()
used += (module.__file__ for module in sys.modules.values() if getattr(module, "__file__", None))
sources = {str(file.resolve()) for file in map(pathlib.Path, used) if source in file.resolve().parents}
(target / f"{kind.stem}.d").write_text(f"{listed}: {' '.join(file.replace(' ', chr(92) + ' ') for file in sorted(sources))}\n")
replace(listed, json.dumps({"files": world.files, "records": world.records}, indent=1, ensure_ascii=False).encode())
