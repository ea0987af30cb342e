#!/usr/bin/env python3
"""Makes the app's sounds from the tables in tables/, below the folder that it is given."""
import pathlib
import runpy
import sys

here = pathlib.Path(__file__).resolve().parent
sys.path.append(str(here.parent / "pictures"))

from kit.finished import update  # noqa: E402
from studio import RATE, mix, run, sounds  # noqa: E402


def main():
    if len(sys.argv) != 2:
        raise SystemExit(__doc__)
    for table in sorted(here.glob("tables/*.py")):
        runpy.run_path(str(table))
    tools = (here / "studio.py").read_text() + (here / "build.py").read_text()
    update(pathlib.Path(sys.argv[1]), "sounds", {path: f"{tools} {parts}" for path, parts in sounds.items()}, record)


def record(path, target):
    """A little room around it, soft at its loudest, and the format that its name says (mp3 for m4a: the app looks at
    the content)."""
    raw = ["-t", "raw", "-e", "float", "-b", "32", "-c", "1", "-r", str(RATE), "-"]
    form = ["-t", "wav", "-b", "16"] if target.suffix == ".wav" else ["-t", "mp3", "-C", "80.2"]
    run(["sox", "-V1", *raw, *form, str(target), "norm", "-9", "pad", "0", "0.15", "reverb", "18", "40", "30", "norm", "-7"],
        mix(sounds[path]).tobytes())


if __name__ == "__main__":
    main()
