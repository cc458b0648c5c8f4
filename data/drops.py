"""The tables of drops, from all `drop` and `random_drop` in the other sources. Equal groups are shared."""
from items import USED_FOR
from rows import *

# Drops whose group numbers are fixed: (chance, group, [(category, entry, amount, weight), ...])
FIXED = {3: [(1.0, 31, [(ITEM, 3021, 80, 10)]),
             (1.0, 32, [(ITEM, 452, 1, 10)]),
             (1.0, 33, [(ITEM, 104, 10, 10)]),
             (1.0, 34, [(ITEM, 1, 60000, 10)])],
         4: [(1.0, 101, [(ITEM, 1, 5000, 50), (ITEM, 1, 20000, 40), (ITEM, 1, 100000, 10)])],
         10050: [(.8, 62001, [(ITEM, 102, 1, 60), (ITEM, 20, 2, 40)]), (1.0, 3001, [(ITEM, 1, 2000, 10)])],}


def build():
    opens = opening_levels()
    useful = {(ITEM, entry): opens[N[name]] for name, entries in USED_FOR.items() for entry in entries}
    useful |= {(SPIRIT, row.id): opens[N['FUNCTION_ANGLE']] for row in rows_of('element_sprite')}
    groups, bases, shared = [], [], {}
    assert not DROPS.keys() & FIXED.keys(), ('a drop is named for two purposes', DROPS.keys() & FIXED.keys())
    for drop_id in sorted(set(DROPS) | set(FIXED)):
        if drop_id in FIXED:
            parts = [part + (1, NO_LIMIT) for part in FIXED[drop_id]]
        else:
            parts = [(chance, None, prizes, first, last) for chance, prizes, first, last in DROPS[drop_id]]
        for chance, group, prizes, first, last in parts:
            key = group or (tuple(prizes), first, last, chance == 1)
            if key not in shared:
                shared[key] = group or 100001 + len(shared)
                starts = [max(first, useful.get(prize[:2], 1)) for prize in prizes]
                if chance == 1 and min(starts) > first:         # a sure group would be empty at first
                    starts = [first] * len(prizes)
                for (category, entry, amount, weight), start in zip(prizes, starts):
                    bases.append(Row(drop_group_id=shared[key], drop_type=category, item_id=entry, amount=amount,
                                     weight=weight, min_level=start, max_level=last))
            groups.append(Row(drop_id=drop_id, drop_group_id=shared[key], probability=chance,
                              frequency=0 if chance == 1 else 10))
    table('drop_group', groups)
    table('drop_base', bases)
