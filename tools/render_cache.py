"""A cache of rendered files by the hash of their sources, which all builds of this user share."""
import contextlib
import os
import pathlib
import shutil
import tempfile

FOLDER = pathlib.Path(os.environ.get('XDG_CACHE_HOME') or pathlib.Path.home() / '.cache') / 'rendered-for-the-game'
ROOM = 1_000_000_000    # bytes


def copy(source, target):
    """Copies atomically, as other builds may read the file meanwhile."""
    target.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.TemporaryDirectory(dir=target.parent) as room:
        made = pathlib.Path(room) / 'made'
        (shutil.copytree if source.is_dir() else shutil.copyfile)(source, made)
        if target.is_dir():
            shutil.rmtree(target)
        os.replace(made, target)


def fetch(digest, target):
    """Copies a file or folder from the cache to its place. Returns whether it was there."""
    kept = FOLDER / digest
    try:
        copy(kept, target)
        os.utime(kept)
        return True
    except OSError:
        return False    # not in the cache, or just removed by another build


def store(digest, made):
    try:
        if not (FOLDER / digest).exists():
            copy(made, FOLDER / digest)
    except OSError:
        pass    # no space, no home folder, or another build was faster: the cache isn't needed


def remove_old():
    """Removes what was used least recently when the cache is full."""
    used = 0
    with contextlib.suppress(FileNotFoundError):    # another build does the same
        for path in sorted(FOLDER.glob('*'), key=lambda path: -path.stat().st_mtime):
            used += sum(file.stat().st_size for file in (path.iterdir() if path.is_dir() else [path]))
            if used > ROOM:
                shutil.rmtree(path, ignore_errors=True) if path.is_dir() else path.unlink(missing_ok=True)
