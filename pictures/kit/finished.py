"""Updates the generated resource files in a build folder. All build folders share a cache of finished files."""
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
    """Replaces a file atomically. `update` writes its list of files in this way, because all later builds would fail if a
    full disk truncated the list."""
    new = file.with_name(file.name + ".new")
    new.write_bytes(content)
    os.replace(new, file)


def is_complete(file, listed=float("inf")):
    """Returns whether a file is complete. A power failure can leave empty files. An aborted build can leave incomplete files.
    These are newer than the list of files, because each build writes the list last. `listed` is the time of the list."""
    return file.exists() and file.stat().st_size > 0 and file.stat().st_mtime <= listed


def update(folder, kind, sources, make):
    """Updates the folder's files of one kind, which are listed in its <kind>.txt. `sources` has, for each file, a text with all
    that it is made from. make(name, target) creates a file."""
    listed, finished = folder / f"{kind}.txt", cache / kind / "finished"
    before = dict(line.split(" ", 1)[::-1] for line in listed.read_text().splitlines()) if listed.exists() else {}
    now = {name: hashlib.sha256(f"{name[-4:]} {source}".encode()).hexdigest() for name, source in sources.items()}

    def fetch(name):
        """Copies a file from the cache, and creates it there first if necessary. Returns whether it was created."""
        target, cached = folder / name, finished / (now[name] + pathlib.PurePath(name).suffix)
        missing = not is_complete(cached)
        if missing:
            cached.parent.mkdir(parents=True, exist_ok=True)
            with tempfile.TemporaryDirectory(dir=cached.parent) as temporary:
                created = pathlib.Path(temporary) / cached.name
                make(name, created)
                os.replace(created, cached)
        os.utime(cached)
        target.parent.mkdir(parents=True, exist_ok=True)
        shutil.copyfile(cached, target)
        return missing

    last = listed.stat().st_mtime if before else 0
    new = [name for name in now if before.get(name) != now[name] or not is_complete(folder / name, last)]
    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as workers:
        made = sum(workers.map(fetch, new))
    for name in before.keys() - now.keys():
        (folder / name).unlink(missing_ok=True)
    folder.mkdir(parents=True, exist_ok=True)
    replace(listed, "".join(f"{key} {name}\n" for name, key in sorted(now.items())).encode())
    if made:
        for cached in finished.iterdir():
            if cached.is_file() and cached.stat().st_mtime < time.time() - MONTH:
                cached.unlink(missing_ok=True)
    print(f"{kind}: {len(now)} files, {len(new)} new here, {made} of them made now")
