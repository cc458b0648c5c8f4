"""What every source of tables uses: rows, texts, drops and the shared numbers."""
import glob
import json
import os
import re

HERE = os.path.dirname(os.path.abspath(__file__))
TABLES = {}     # name -> (columns, rows)
TEXTS = {}      # id -> text
WORDS = {}      # text -> id, for texts that found their number by themselves
DROPS = {}      # id -> [(chance, [(category, entry, amount, weight), ...], first level, last level), ...]

N = {}          # the numbers that rows and code share, by the name that the code uses for them
for family in ('functions', 'items', 'notices', 'stores', 'tasks'):
    with open(os.path.join(HERE, '../src/app/manager/constants', family + '.h'), encoding='utf-8') as file:
        N.update((name, int(value)) for name, value in re.findall(r'(\w+) = (-?\d+)', file.read()))
for path in glob.glob(os.path.join(HERE, '../src/app/rules/*.h')):        # a mode's own function
    with open(path, encoding='utf-8') as file:
        N.update((name, int(value)) for name, value in re.findall(r'int64_t (FUNCTION_\w+) = (\d+)', file.read()))

ITEM, HERO, ARTIFACT, BEAD, SPARK, CRYSTAL = 20, 30, 60, 72, 73, 74      # categories of prizes


def doors():
    """The functions whose screens the game has: what has none doesn't exist for the player."""
    found = set()
    for path in glob.glob(os.path.join(HERE, '../src/app/views/**/*.cpp'), recursive=True):
        with open(path, encoding='utf-8') as file:
            found.update(re.findall(r'Door \w+\{\s*(FUNCTION_\w+)', file.read()))
    return sorted(found)


DOORS = {N[name] for name in doors()}


def table(name, columns, rows):
    """A whole table: its columns in the order of the file, and its rows. None leaves a place of a list empty."""
    columns = columns.split()
    rows = [tuple(row) for row in rows]
    for row in rows:
        assert len(row) == len(columns), (name, row, columns)
    assert name not in TABLES, name
    TABLES[name] = columns, rows


def read(name):
    """The lines of a text file beside the sources, without what only explains."""
    with open(os.path.join(HERE, name), encoding='utf-8') as file:
        return [line.rstrip('\n') for line in file if line.strip() and line[0] != '#']


def column(name, field):
    """All values of one column of a table that was made before."""
    columns, rows = TABLES[name]
    at = columns.index(field)
    return [row[at] for row in rows]


def say(number, text):
    """A text of the game under its number; gives the number back for the row that shows it."""
    assert TEXTS.get(number, text) == text, (number, text, TEXTS[number])
    TEXTS[number] = text
    return number


def words(text):
    """The number of a text that only rows name: nobody has to know it."""
    if not text:
        return 0
    if text not in WORDS:
        WORDS[text] = say(70000001 + len(WORDS), text)
    return WORDS[text]


def drop(number, *prizes):
    """Everything named falls: (entry, amount) of an item, or (category, entry, amount). Gives the number back."""
    return lots(number, *[(1.0, [(10,) + tuple(prize)]) for prize in prizes])


def lots(number, *groups):
    """One of each group falls: (chance of the group, [(weight, entry, amount), ...]), for whom two levels may follow."""
    fresh = [(chance, [full(prize[1:]) + (prize[0],) for prize in prizes]) + (tuple(levels) or (1, 255)) for chance, prizes, *levels in groups]
    assert DROPS.setdefault(number, fresh) == fresh, ('a drop is named for two purposes', number, DROPS[number], fresh)
    return number


def full(prize):
    return tuple(prize) if len(prize) == 3 else (ITEM,) + tuple(prize)


def nice(number):
    """Rounded to two leading digits, as prices and prizes are written."""
    number = int(number)
    unit = 10 ** max(0, len(str(number)) - 2)
    return (number + unit // 2) // unit * unit


def array(value):
    """A list as text columns hold it: [[20,3,50]]"""
    return json.dumps(value, separators=(',', ':'), ensure_ascii=False)
