"""What falls: the drops that the rows name, put together from groups that they share."""
from rows import *

# Drops and groups with fixed contents
FIXED = {
    3: [(1.0, 31, [(ITEM, 3021, 80, 10)]), (1.0, 32, [(ITEM, 452, 1, 10)]), (1.0, 33, [(ITEM, 104, 10, 10)]), (1.0, 34, [(ITEM, 1, 60000, 10)])],
    10050: [(.8, 62001, [(ITEM, 102, 1, 60), (ITEM, 20, 2, 40)]), (1.0, 3001, [(ITEM, 1, 2000, 10)])],
    101: [(1.0, 101, [(ITEM, 1, 5000, 50), (ITEM, 1, 20000, 40), (ITEM, 1, 100000, 10)])],
}


def build():
    groups, bases, shared = [], [], {}
    for drop_id in sorted(set(DROPS) | set(FIXED)):
        parts = FIXED.get(drop_id) or [(chance, None, prizes) for chance, prizes in DROPS[drop_id]]
        for chance, group, prizes in parts:
            key = group or tuple(prizes)
            if key not in shared:
                shared[key] = group or 100001 + len(shared)
                bases += [(shared[key], category, entry, amount, weight, 1, 255) for category, entry, amount, weight in prizes]
            groups.append((drop_id, shared[key], chance, 0 if chance == 1 else 10))
    table('drop_group', 'drop_id drop_group_id probability frequency', groups)
    table('drop_base', 'drop_group_id drop_type item_id amount weight min_level max_level', bases)
