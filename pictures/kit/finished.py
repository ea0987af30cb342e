"""Resource files in a build folder. What one build folder has made serves the others."""
import concurrent.futures
import hashlib
import os
import pathlib
import shutil
import tempfile
import time

cache = pathlib.Path(os.environ.get("XDG_CACHE_HOME") or pathlib.Path.home() / ".cache") / "storymint"
MONTH = 30 * 24 * 3600


def replace(file, content):
    """In one step: half a list, which a full disk leaves, would end all later builds."""
    beside = file.with_name(file.name + ".new")
    beside.write_bytes(content)
    os.replace(beside, file)


def is_whole(file, listed=float("inf")):
    """A power cut leaves empty files, and a build that ends in its middle some that are newer than the list of them."""
    return file.exists() and file.stat().st_size > 0 and file.stat().st_mtime <= listed


def update(folder, kind, sources, make):
    """Brings the folder's files of one kind up to date. `sources` tells for each file all that it is made from, as text;
    make(name, target) makes one. <kind>.txt in the folder lists them."""
    listed, finished = folder / f"{kind}.txt", cache / kind / "finished"
    before = dict(line.split(" ", 1)[::-1] for line in listed.read_text().splitlines()) if listed.exists() else {}
    now = {name: hashlib.sha256(f"{name[-4:]} {source}".encode()).hexdigest() for name, source in sources.items()}

    def fetch(name):
        """Tells whether it had to be made."""
        target, kept = folder / name, finished / (now[name] + pathlib.PurePath(name).suffix)
        missing = not is_whole(kept)
        if missing:
            kept.parent.mkdir(parents=True, exist_ok=True)
            with tempfile.TemporaryDirectory(dir=kept.parent) as beside:
                whole = pathlib.Path(beside) / kept.name
                make(name, whole)
                os.replace(whole, kept)
        os.utime(kept)
        target.parent.mkdir(parents=True, exist_ok=True)
        shutil.copyfile(kept, target)
        return missing

    last = listed.stat().st_mtime if before else 0
    new = [name for name in now if before.get(name) != now[name] or not is_whole(folder / name, last)]
    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as workers:
        made = sum(workers.map(fetch, new))
    for name in before.keys() - now.keys():
        (folder / name).unlink(missing_ok=True)
    folder.mkdir(parents=True, exist_ok=True)
    replace(listed, "".join(f"{key} {name}\n" for name, key in sorted(now.items())).encode())
    if made:
        for kept in finished.iterdir():
            if kept.is_file() and kept.stat().st_mtime < time.time() - MONTH:
                kept.unlink(missing_ok=True)
    print(f"{kind}: {len(now)} files, {len(new)} new here, {made} of them made now")
