"""Remembers rendered files by what they were made from, so that a fresh build or another worktree takes them over."""
import contextlib
import os
import pathlib
import shutil
import tempfile

FOLDER = pathlib.Path(os.environ.get('XDG_CACHE_HOME') or pathlib.Path.home() / '.cache') / 'rendered-for-the-game'
ROOM = 1_000_000_000    # bytes


def copy(source, target):
    """At once or not at all: others may read it meanwhile."""
    target.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.TemporaryDirectory(dir=target.parent) as room:
        made = pathlib.Path(room) / 'made'
        (shutil.copytree if source.is_dir() else shutil.copyfile)(source, made)
        if target.is_dir():
            shutil.rmtree(target)
        os.replace(made, target)


def take(digest, target):
    """Answers whether the file, or folder, was known and stands in its place now."""
    kept = FOLDER / digest
    try:
        copy(kept, target)
        os.utime(kept)
        return True
    except OSError:
        return False    # never made, or just forgotten by another build


def keep(digest, made):
    try:
        if not (FOLDER / digest).exists():
            copy(made, FOLDER / digest)
    except OSError:
        pass    # no room, no home, or another was first: it's only a memory


def forget_old():
    """Keeps what was used last, as far as there is room."""
    used = 0
    with contextlib.suppress(FileNotFoundError):    # another build tidies up at the same time
        for path in sorted(FOLDER.glob('*'), key=lambda path: -path.stat().st_mtime):
            used += sum(file.stat().st_size for file in (path.iterdir() if path.is_dir() else [path]))
            if used > ROOM:
                shutil.rmtree(path, ignore_errors=True) if path.is_dir() else path.unlink(missing_ok=True)
