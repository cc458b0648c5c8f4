"""Reads paths.tsv and effects.tsv, and expands their braces."""
import itertools
import math
import pathlib
import re

HERE = pathlib.Path(__file__).resolve().parent


def read_rows(name):
    return [line.split('\t') for line in (HERE / name).read_text().splitlines() if line and line[0] != '#']


COLUMNS = 'hero line figure quality hit fly element weapon hat coat shoes blow skill great trait'.split()
HEROES = [dict(zip(COLUMNS, row)) for row in read_rows('figures.tsv')]


def expand_values(braces):
    """"a,b,3-5" -> a b 3 4 5; "08-10" -> 08 09 10"""
    for part in braces.split(','):
        first, _, last = part.partition('-')
        yield from (str(n).zfill(len(first)) for n in range(int(first), int(last) + 1)) if first.isdigit() and last.isdigit() else [part]


def hero_values(braces):
    """The values of {hero} or {hero:column} for all heroes, with their rows."""
    column = 'hero' if braces == 'hero' else braces.removeprefix('hero:')
    return column in COLUMNS and [(hero[column], hero) for hero in HEROES if hero[column] != '-']


def expand_line(left, right):
    """Expands a line with braces. The first braces on the left also fill those on the right."""
    pieces = re.split(r'\{(.*?)\}', left)
    lists = [hero_values(braces) or [(value, {}) for value in expand_values(braces)] for braces in pieces[1::2]]
    for places in itertools.product(*(range(len(one)) for one in lists)):
        chosen = [one[place] for one, place in zip(lists, places)]
        (first, hero), place = (chosen[0], places[0]) if chosen else (('', {}), 0)

        def fill(braces):
            several = list(expand_values(braces[1]))
            return hero.get(braces[1]) or (several[place % len(several)] if braces[1] else first)
        words = [word for word, _ in chosen]
        yield ''.join(itertools.chain(*itertools.zip_longest(pieces[::2], words, fillvalue=''))), re.sub(r'\{(.*?)\}', fill, right)


def paths():
    """The pictures by path."""
    found, folders = {}, []
    for left, right in read_rows('paths.tsv'):
        if left.endswith('/'):
            folders.append((left, right))
            continue
        for path, picture in expand_line(left, right):
            if path in found:
                raise SystemExit(f'paths.tsv: {path} stands there twice')
            found[path] = picture
    for left, right in folders:
        found.update({left + path.removeprefix(right): picture for path, picture in list(found.items())
                      if path.startswith(right) and left + path.removeprefix(right) not in found})
    return found


def expand_repeats(moves):
    """The animations of the pictures of "ring" and "row"."""
    tracks = dict(word.partition('=')[::2] for word in moves.split())
    ring, row = tracks.pop('ring', ''), tracks.pop('row', '')
    if not ring and not row:
        yield moves
        return
    count, _, apart = (ring or row).partition(',')
    for k in range(int(count)):
        own = dict(tracks)
        if ring:
            angle = 2 * math.pi * k / int(count)
            way = [float(x) for x in tracks['x'].split('>')]
            middle = float(tracks.get('y', 0))
            own['x'], own['y'] = ('>'.join(f'{x * part + from_:.0f}' for x in way) for part, from_ in ((math.cos(angle), 0), (math.sin(angle), middle)))
        else:
            own['x'] = f'{(k - (int(count) - 1) / 2) * float(apart):g}'
            for name in 'y', 'alpha':
                steps = tracks[name].split('>')
                shift = k * 3 % len(steps)      # so that neighbours don't rise together
                own[name] = '>'.join(steps[shift:] + steps[:shift])
        yield ' '.join(name + ('=' + value if value else '') for name, value in own.items())


def effects():
    """(path, action, seconds, picture, animations) of all effects."""
    for path, action, *rest in read_rows('effects.tsv'):
        for left, right in expand_line(path + '\t' + action, '\t'.join(rest)):
            seconds, picture, moves = (right.split('\t') + [''])[:3]
            for own in expand_repeats(moves):
                yield [*left.split('\t'), seconds, picture, own]
