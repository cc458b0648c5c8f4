"""The player's three books of talents, and what heroes are born with and can train."""
from rows import *

STONES = {1: 60001, 2: 60002, 4: 60003, 3: 60004}
UNLOCK = [500, 1000, 2000, 5000, 10000, 20000, 50000, 100000, 200000, 400000]
PLACES = [['18,173', '192,29', '316,143', '480,176', '639,38'], ['18,24', '177,176', '341,143', '465,29', '639,173']]

# Gains of one training with their weights: attack, defence, health
GAINS = {1: ('1:14 2:12 3:12 4:11 5:10 6:10 7:10 8:8', '1:16 2:4 3:1', '15:14 20:12 25:16 30:12 35:6 40:2 45:2 50:2'), 2: ('1:14 2:15 3:15 4:8 5:5', '1:6 2:4 3:3', '15:5 20:6 25:7 30:10 35:16 40:15 45:16 50:16'),
         3: ('1:15 2:16 3:13 4:11 5:10 6:10', '1:16 2:3 3:6', '15:7 20:10 25:10 30:13 35:8 40:8 45:8 50:8')}
GAINS[4] = GAINS[3]


def gains():
    numbers = iter([*range(1001, 1035), *range(2001, 2036)])
    for vocation, lines in sorted(GAINS.items()):
        for kind, line in zip((2001, 3001, 1001), lines):
            for pair in line.split():
                value, weight = pair.split(':')
                yield next(numbers), vocation, kind, float(value), int(weight)


def prices():
    entry = 1000
    for vocation, stone in STONES.items():
        for index, price in enumerate(('20,%d,3', '20,%d,2;20,1,8000', '20,%d,1;20,3,15'), 1):
            entry += 1
            yield entry, vocation, index, price % stone, stone


def ceilings():
    for vocation in range(1, 5):
        for level in range(101):
            share = max(0, (level - 23) / 77) ** 2
            yield 1000 + 101 * (vocation - 1) + level, vocation, level, [2001, 3001, 1001], [round(top * share) for top in (41600, 20800, 416000)]


def build():
    table('talent_tree_info', 'entry book book_name icon', [(k, k + 1, 28011 + 10 * k, k + 1) for k in range(3)])
    rows = [(k, k // 5 + 1, 28011 + k // 5 * 10, 2 if k % 5 == 4 else 1, [1001, 2001], [100.0, 0.0], 303000 if k % 5 == 4 else 0, PLACES[k // 5 % 2][k % 5]) for k in range(15)]
    table('talent_info', 'entry book book_name cost_points attr_class attr_value drop coordinate', rows + [(15, 4, 0, 0, [1001, 2001], [100.0, 0.0], 0, '0')])
    table('talent_upgrade_cost', 'entry vocation_id index cost record_item_entry', prices())
    table('talent_attr_max', 'entry vocation_id level attr_class attr_value', ceilings())
    table('talent_attr_rand', 'entry vocation_id attr_class attr_value weight', gains())
    table('talent_skill', 'entry vocation_id quality level skill_id unlock_ability', [(1001 + 40 * (q - 1) + 10 * (v - 1) + n, v, q, n + 1, 8100000 + v * 1000 + q * 100 + n + 1, UNLOCK[n]) for q in range(1, 6) for v in range(1, 5) for n in range(10)])
