"""Writes into the resources folder: the seeds of the app-wide database, the built-in asset pack, and a small file that FTP
servers get where they ask for one."""
import pathlib
import sqlite3
import sys
import zipfile

resources = pathlib.Path(sys.argv[1])

with zipfile.ZipFile(resources / "creator/Assets.zip", "w", zipfile.ZIP_DEFLATED) as pack:
    for picture in sorted((resources / "creator/Assets").rglob("*.png")):
        pack.write(picture, picture.relative_to(resources / "creator"))

(resources / "test.txt").write_text("Storymint\n")

# The catalogue's books come only from here; the app makes whatever tables are missing.
columns = ("downloadCount, isFeatured, title, objectId, username, bookType, category, language, description, isFree, "
           "bookVersion, minReaderVersion, rating, bookUrl, bookIconUrl, bookIconName")
for name in ("PBFGlobalDb.db", "PBFGlobalDb_online.db"):
    (resources / name).unlink(missing_ok=True)
    with sqlite3.connect(resources / name) as database:
        database.execute(f"CREATE TABLE Books (ID INTEGER PRIMARY KEY, {columns})")
