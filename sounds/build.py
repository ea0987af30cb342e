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
    update(pathlib.Path(sys.argv[1]), "sounds", {path: f"{tools} {row}" for path, row in sounds.items()}, record)


def record(path, target):
    """Soft at its loudest, with a little room around it, in the format that its name says; m4a is mp3 too, since the
    app looks at the content. Only with a variable bit rate does an mp3 tell its exact length."""
    parts, loop = sounds[path]
    raw = ["-t", "raw", "-e", "float", "-b", "32", "-c", "1", "-r", str(RATE), "-"]
    form = ["-t", "wav", "-b", "16"] if target.suffix == ".wav" else ["-t", "mp3", "-C", "-5.2"]
    room = [] if loop else ["norm", "-9", "pad", "0", "0.15", "reverb", "18", "40", "30"]
    run(["sox", "-V1", *raw, *form, str(target), *room, "norm", "-7"], mix(parts).tobytes())


if __name__ == "__main__":
    main()
