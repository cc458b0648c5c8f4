"""The tables of drops, from all `drop` and `random_drop` in the other sources. Equal groups are shared."""
from items import CRYSTAL_PARTS, GEM_STONES, STAR_ITEMS
from people import HEROES
from rows import *

# Items that are useless before a function opens. They drop from that level on, unless a sure group has nothing else
USED_FOR = {'FUNCTION_HERO_QUALITY': [25], 'FUNCTION_HERO_BREAK': [700],
            'FUNCTION_EQUIP_AWAKEN': [411, 412] + [500000 + hero.id for hero in HEROES],
            'FUNCTION_SPECIAL_EQUIP_QUAILITY': [9999], 'FUNCTION_HERO_STAR_UP': STAR_ITEMS,
            'FUNCTION_ANGLE': [200131, 200132, 26100] + list(range(2301, 2308)),
            'FUNCTION_SPECIAL_EQUIP_FUSHI': [stone for stones in GEM_STONES for stone in stones],
            'FUNCTION_NEW_TAlENT': [60001, 60002, 60003, 60004], 'FUNCTION_DRAGON_CRYSTAL': [213001] + CRYSTAL_PARTS,
            'FUNCTION_AWAKEN_BOX': [410],}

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
