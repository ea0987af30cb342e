#!/usr/bin/env python3
"""Makes the app's sounds from the tables in tables/. The argument is the folder for the finished sounds."""
import pathlib
import runpy
import sys

here = pathlib.Path(__file__).resolve().parent
sys.path.append(str(here.parent / "pictures"))

from kit.finished import update  # noqa: E402
from studio import TOOLS, record, sounds  # noqa: E402


def main():
    if len(sys.argv) != 2:
        raise SystemExit(__doc__)
    for table in sorted(here.glob("tables/*.py")):
        runpy.run_path(str(table))
    update(pathlib.Path(sys.argv[1]), "sounds", {path: f"{TOOLS} {row}" for path, row in sounds.items()},
           lambda path, target: record(sounds[path], target))


if __name__ == "__main__":
    main()
