"""What all sources of tables share: rows, lists, texts, drops, constants."""
import glob
import json
import os
import re

HERE = os.path.dirname(os.path.abspath(__file__))
TABLES = {}     # name -> (columns, rows)
TEXTS = {}      # by id
WORDS = {}      # ids by text, of texts without a fixed id
DROPS = {}      # by id: [(chance, [(category, entry, amount, weight), ...], first level, last level), ...]

N = {}          # constants of the code by name
for family in ('functions', 'items', 'notices', 'stores', 'tasks'):
    with open(os.path.join(HERE, '../src/app/manager/constants', family + '.h'), encoding='utf-8') as file:
        N.update((name, int(value)) for name, value in re.findall(r'(\w+) = (-?\d+)', file.read()))
for path in glob.glob(os.path.join(HERE, '../src/app/rules/*.h')):        # functions that a mode defines itself
    with open(path, encoding='utf-8') as file:
        N.update((name, int(value)) for name, value in re.findall(r'int64_t (FUNCTION_\w+) = (\d+)', file.read()))

ITEM, HERO, ARTIFACT, JEWEL, SPIRIT, CRYSTAL = 20, 30, 60, 72, 73, 74      # categories of prizes
CATEGORIES = {None: ITEM, 'hero': HERO, 'artifact': ARTIFACT, 'jewel': JEWEL, 'spirit': SPIRIT, 'crystal': CRYSTAL}
NO_LIMIT = 255  # as the last player level of a prize: it never stops
CALLED = set()  # (category, number, name) of all things in the sources, for `checks`


def doors():
    """The functions that have a screen. All others are hidden from players."""
    found = set()
    for path in glob.glob(os.path.join(HERE, '../src/app/views/**/*.cpp'), recursive=True):
        with open(path, encoding='utf-8') as file:
            found.update(re.findall(r'Door \w+\{\s*(FUNCTION_\w+)', file.read()))
    return sorted(found)


DOORS = {N[name] for name in doors()}


class Row(dict):
    """A row with named columns: Row(entry=1, price=20). `row.price` reads one.

    `class` is a keyword of Python, so write `class_`."""

    texts = ()      # the indented lines below a row of a list

    def __init__(self, **columns):
        super().__init__(('class' if name == 'class_' else name, value) for name, value in columns.items())

    def __getattr__(self, name):
        try:
            return self[name]
        except KeyError:
            raise AttributeError(name) from None


def forms():
    """The columns of all tables with their types, from proto/table."""
    found = {}
    for path in glob.glob(os.path.join(HERE, '../proto/table/*.proto')):
        with open(path, encoding='utf-8') as file:
            for name, body in re.findall(r'message (\w+)\s*\{(.*?)\n\}', file.read(), re.S):
                columns = re.findall(r'^\s+(repeated |)(?:optional )?(\w+) (\w+) = \d+', body, re.M)
                name = re.sub(r'(?<!^)(?=[A-Z])', '_', name).lower()
                found[name] = {column: repeated + kind for repeated, kind, column in columns}
    return found


FORMS = forms()


def table(name, rows, by=None):
    """Adds a table. `by` sorts it by a column. Columns that a row leaves out are 0 or empty; lists must be there."""
    assert name in FORMS, 'proto/table has no message for the table %s' % name
    empty = {column: {'string': '', 'int64': 0, 'double': 0}.get(kind) for column, kind in FORMS[name].items()}
    lines = []
    for row in sorted(rows, key=lambda row: row[by]) if by else rows:
        assert row.keys() <= empty.keys(), '%s has no column %s' % (name, row.keys() - empty.keys())
        line = empty | row
        missing = [column for column in line if line[column] is None]
        assert not missing, '%s: a row without %s' % (name, missing)
        lines.append(tuple(line.values()))
    assert name not in TABLES, name
    TABLES[name] = list(empty), lines


def rows_of(name):
    """The rows of an earlier table."""
    columns, rows = TABLES.get(name, ([], []))
    return [Row(**dict(zip(columns, row))) for row in rows]


def column(name, field):
    """One column of an earlier table."""
    columns, rows = TABLES[name]
    at = columns.index(field)
    return [row[at] for row in rows]


def opening_levels():
    """The player level that opens each function, by its number."""
    return dict(zip(column('function', 'entry'), column('function', 'player_level')))


def read(name):
    """The lines of a text file in this folder, without comments."""
    with open(os.path.join(HERE, name), encoding='utf-8') as file:
        return [line.rstrip('\n') for line in file if line.strip() and line[0] != '#']


def write_files(folder, files):
    """Writes the files of a folder of their own, by name. Those that haven't changed keep their time; others go."""
    os.makedirs(folder, exist_ok=True)
    for name, text in files.items():
        path = os.path.join(folder, name)
        if not os.path.exists(path) or open(path, encoding='utf-8').read() != text:
            with open(path, 'w', encoding='utf-8') as file:
                file.write(text)
    for old in set(os.listdir(folder)) - set(files):
        os.remove(os.path.join(folder, old))


def value(cell):
    """The value of a cell: `-` is 0, `1,2` a list. Constants and things like 451招呼券 become their numbers."""
    if cell == '-':
        return 0
    if re.fullmatch(r'-?\d+', cell):
        return int(cell)
    if re.fullmatch(r'-?\d*\.\d+', cell):
        return float(cell)
    if re.fullmatch(r'-?[\d.]+(,-?[\d.]+)+', cell):
        return [value(part) for part in cell.split(',')]
    if re.fullmatch(r'\d+[^\x00-\x7f×]+', cell):
        return thing(cell)[1]
    return N.get(cell, cell.replace('\\n', '\n'))


def read_list(name, **meanings):
    """The rows of lists/NAME.txt. `meanings` has the values of words in a column."""
    head, *lines = read('lists/%s.txt' % name)
    columns, found = head.split(), []
    for line in lines:
        if line[0] == ' ':
            found[-1].texts.append(line.strip().replace('\\n', '\n'))
            continue
        cells = re.split(r'\s{2,}', line)
        assert len(cells) == len(columns), '%s has %d columns, not %d: %s' % (name, len(columns), len(cells), line)
        row = Row()
        row.update((column, meanings[column][cell] if column in meanings else value(cell))
                   for column, cell in zip(columns, cells))
        row.texts = []
        found.append(row)
    return found


def options(cell):
    """'save jump=1005' -> {'save': True, 'jump': 1005}"""
    parts = (part.partition('=') for part in str(cell).split(' ') if cell)
    return {name: value(text) if equals else True for name, equals, text in parts}


def set_text(number, text):
    """Adds a text with a fixed id, and returns the id."""
    assert TEXTS.get(number, text) == text, 'text %d is to be %s, but already is %s' % (number, text, TEXTS[number])
    TEXTS[number] = text
    return number


def add_text(text):
    """Adds a text, and returns an id for it."""
    if not text:
        return 0
    if text not in WORDS:
        WORDS[text] = set_text(70000001 + len(WORDS), text)
    return WORDS[text]


def thing(text):
    """(category, number) of '451招呼券' or 'hero 3021柳弦'. `checks` checks that the name is right."""
    category, number, name = re.fullmatch(r'(?:([a-z]+) )?(\d+)(.*)', text).groups()
    known = CATEGORIES[category], int(number)
    CALLED.add((*known, name))
    return known


def bundle(text):
    """'451招呼券×5, hero 3021柳弦×1' -> [(category, number, amount), ...]"""
    parts = (part.split('×') for part in text.split(', '))
    return [(*thing(name), int(amount)) for name, amount in parts]


def full(prize):
    """(category, number, amount) of ('451招呼券', 5) or (451, 5)."""
    if len(prize) == 3:
        return tuple(prize)
    name, amount = prize
    return (*thing(name), amount) if isinstance(name, str) else (ITEM, name, amount)


def drop(number, *prizes):
    """Adds a drop that contains everything named, and returns its number.

    prizes: '451招呼券×5, 3鑽石×20', or ('3鑽石', 20 * level) where the amount is computed"""
    each = [prize for some in prizes for prize in (bundle(some) if isinstance(some, str) else [full(some)])]
    return random_drop(number, *[(1.0, [(10, *prize)]) for prize in each])      # alone in its group, it always comes


def random_drop(number, *groups):
    """Adds a drop that contains one prize of each group, and returns its number.

    groups: (chance, [(weight, '451招呼券', amount), ...]), and perhaps the first and the last player level"""
    fresh = [(chance, [full(prize[1:]) + (prize[0],) for prize in prizes]) + (tuple(levels) or (1, NO_LIMIT))
             for chance, prizes, *levels in groups]
    assert DROPS.setdefault(number, fresh) == fresh, ('a drop is named for two purposes', number, DROPS[number], fresh)
    return number


def rounded(number):
    """Rounds to two digits, as prices and prizes are written."""
    number = int(number)
    unit = 10 ** max(0, len(str(number)) - 2)
    return (number + unit // 2) // unit * unit


def as_json(value):
    """A list as text, as many string columns hold it: [[20,3,50]]"""
    return json.dumps(value, separators=(',', ':'), ensure_ascii=False)
