#!/usr/bin/env python3
"""Draws the app's pictures from the tables in tables/.

build.py FOLDER                     every picture as name.png and name@2x.png, below FOLDER
build.py --sheet OUT.png [PATTERN]  all pictures whose path fits the pattern, side by side, to look at
build.py --find OUT.png PATTERN     the drawings whose name fits the pattern ("*cat*", "ph:*-fill"), to choose from
"""
import argparse
import concurrent.futures
import fnmatch
import hashlib
import importlib
import os
import pathlib
import shutil
import subprocess
import tempfile
import time

from kit.album import Picture, album, files
from kit.drawings import cache, names, put
from kit.letters import font_file
from kit.sheet import sheet

here = pathlib.Path(__file__).parent
finished = cache / "finished"
MONTH = 30 * 24 * 3600


def main():
    arguments = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    arguments.add_argument("--sheet", type=pathlib.Path, metavar="OUT.png")
    arguments.add_argument("--find", type=pathlib.Path, metavar="OUT.png")
    arguments.add_argument("what", nargs="?", help="FOLDER or PATTERN")
    given = arguments.parse_args()
    if given.find:
        return render(sheet([sample(name) for name in names(given.what or "*")]), 1, given.find)
    for table in sorted(here.glob("tables/*.py")):
        importlib.import_module(f"tables.{table.stem}")
    if given.sheet:
        render(sheet([p for p in album.values() if fnmatch.fnmatch(p.path, given.what or "*")]), 1, given.sheet)
    elif given.what:
        build(pathlib.Path(given.what))
    else:
        arguments.error("say where the pictures go")


def sample(name):
    return Picture(name, 90, 90, put(name, 45, 45, 84, "#ffffff"))


def build(folder):
    """Brings the folder up to date. pictures.txt in it tells what each picture was drawn from."""
    listed = folder / "pictures.txt"
    before = dict(line.split(" ", 1)[::-1] for line in listed.read_text().splitlines()) if listed.exists() else {}
    tools = hashlib.sha256(font_file() + run(["rsvg-convert", "--version"])).hexdigest()
    now, jobs = {}, []
    for picture in album.values():
        svg = picture.svg()
        for scale in picture.scales:
            name = pathlib.PurePath(picture.path)
            name = str(name if scale == 1 else name.with_stem(name.stem + "@2x"))
            now[name] = hashlib.sha256(f"{tools} {scale} {name[-4:]} {svg}".encode()).hexdigest()
            if before.get(name) != now[name] or not (folder / name).exists():
                jobs.append((picture, scale, now[name], folder / name))

    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as workers:
        drawn = sum(workers.map(lambda job: fetch(*job), jobs))
    for name, text in files.items():
        now[name] = hashlib.sha256(text.encode()).hexdigest()
        (folder / name).write_text(text)
    for name in before.keys() - now.keys():
        (folder / name).unlink(missing_ok=True)
    folder.mkdir(parents=True, exist_ok=True)
    listed.write_text("".join(f"{key} {name}\n" for name, key in sorted(now.items())))
    if drawn:
        forget_old_pictures()
    print(f"pictures: {len(now)} files, {len(jobs)} new here, {drawn} of them drawn now")


def fetch(picture, scale, key, target):
    """Copies a finished picture, after drawing it when no build folder has needed it before. Tells whether it drew."""
    kept = finished / (key + target.suffix)
    missing = not kept.exists()
    if missing:
        render(picture, scale, kept)
    os.utime(kept)
    target.parent.mkdir(parents=True, exist_ok=True)
    shutil.copyfile(kept, target)
    return missing


def render(picture, scale, target):
    """Draws one picture; the target is complete or isn't there."""
    target.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.TemporaryDirectory(dir=target.parent) as folder:
        png = f"{folder}/picture.png"
        run(["rsvg-convert", "--unlimited", "--zoom", str(scale), "--output", png], picture.svg().encode())
        if target.suffix == ".jpg":
            run(["gm", "convert", "-quality", "88", png, f"{folder}/picture.jpg"])
        os.replace(f"{folder}/picture{target.suffix}", target)


def run(command, given=None):
    done = subprocess.run(command, input=given, capture_output=True)
    if done.returncode:
        raise SystemExit(f"pictures: {' '.join(command)}: {done.stderr.decode().strip()}")
    return done.stdout


def forget_old_pictures():
    for kept in finished.iterdir():
        if kept.is_file() and kept.stat().st_mtime < time.time() - MONTH:
            kept.unlink(missing_ok=True)


if __name__ == "__main__":
    main()
