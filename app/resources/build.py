"""Writes files into the resources folder: the seeds of the app-wide database, the built-in asset pack, and test.txt."""
import hashlib
import json
import pathlib
import sqlite3
import sys
import zipfile

resources = pathlib.Path(sys.argv[1])

# The asset pack is stored without compression, since PNG files don't get smaller. The digest tells tablets
# whether the pack has changed since they unpacked it.
digest = hashlib.md5()
with zipfile.ZipFile(resources / "creator/Assets.zip", "w", zipfile.ZIP_STORED) as pack:
    for folder in "Assets", "Common":
        for picture in sorted((resources / "creator" / folder).rglob("*.png")):
            name = str(picture.relative_to(resources / "creator"))
            pack.write(picture, name)
            digest.update(name.encode() + picture.read_bytes())
(resources / "creator/Assets.txt").write_text(digest.hexdigest())

(resources / "test.txt").write_text("Storymint\n")

# The offline edition of the app reads PBFGlobalDb.db, all others read PBFGlobalDb_online.db. Both databases get
# the same table, `Books`. It lists the books that the services are installed with, under the same ids. A course
# refers to a book by its path below /VYP/ on the web server, so `bookUrl` contains this path. The app itself
# creates all other tables.
columns = ("downloadCount isFeatured title objectId username bookType category language description isFree bookVersion "
           "minReaderVersion rating bookUrl bookIconUrl bookIconName").split()
books = []
for listed in sorted((resources.parent / "world").glob("*.json")):
    for record in json.loads(listed.read_text())["records"]:
        if record["class"] != "BooksPublished":
            continue
        book = {key: str(value).lower() if isinstance(value, bool) else str(value) for key, value in record["fields"].items()}
        url, icon = (book[key].removeprefix("/VYP/") for key in ("bookUrl", "bookIcon"))
        book |= {"objectId": record["objectId"], "username": book["fullname"], "rating": "0", "bookUrl": url, "bookIconUrl": icon,
                 "bookIconName": pathlib.PurePath(icon).name}
        books.append([book[column] for column in columns])

for name in ("PBFGlobalDb.db", "PBFGlobalDb_online.db"):
    (resources / name).unlink(missing_ok=True)
    with sqlite3.connect(resources / name) as database:
        database.execute(f"CREATE TABLE Books (ID INTEGER PRIMARY KEY, {', '.join(columns)})")
        database.executemany(f"INSERT INTO Books ({', '.join(columns)}) VALUES ({', '.join('?' * len(columns))})", books)
