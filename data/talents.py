"""Talents of the player, and trained attributes and skills of heroes."""
from attributes import *
from rows import *

STONES = {1: 60001, 2: 60002, 4: 60003, 3: 60004}       # that train heroes, by vocation
# The talent ability that unlocks each level of the talent skill
UNLOCK = [500, 1000, 2000, 5000, 10000, 20000, 50000, 100000, 200000, 400000]
# Where the five talents of a book lie on its page: books alternate between two patterns
PLACES = [['18,173', '192,29', '316,143', '480,176', '639,38'], ['18,24', '177,176', '341,143', '465,29', '639,173']]

# Results of a training by vocation, as value:weight for attack, defence and health
GAINS = {1: ('1:14 2:12 3:12 4:11 5:10 6:10 7:10 8:8', '1:16 2:4 3:1', '15:14 20:12 25:16 30:12 35:6 40:2 45:2 50:2'),
         2: ('1:14 2:15 3:15 4:8 5:5', '1:6 2:4 3:3', '15:5 20:6 25:7 30:10 35:16 40:15 45:16 50:16'),
         3: ('1:15 2:16 3:13 4:11 5:10 6:10', '1:16 2:3 3:6', '15:7 20:10 25:10 30:13 35:8 40:8 45:8 50:8')}
GAINS[4] = GAINS[3]


def training_results():
    """The possible results of a training, with their weights."""
    numbers = iter([*range(1001, 1035), *range(2001, 2036)])        # of the rows
    for vocation, lines in sorted(GAINS.items()):
        for kind, line in zip((ATTACK, DEFENCE, HEALTH), lines):
            for pair in line.split():
                value, weight = pair.split(':')
                yield Row(entry=next(numbers), vocation_id=vocation, attr_class=kind, attr_value=int(value),
                          weight=int(weight))


def training_prices():
    entry = 1000
    for vocation, stone in STONES.items():
        for index, price in enumerate(('20,%d,3', '20,%d,2;20,1,8000', '20,%d,1;20,3,15'), 1):
            entry += 1
            yield Row(entry=entry, vocation_id=vocation, index=index, cost=price % stone, record_item_entry=stone)


def training_limits():
    for vocation in range(1, 5):
        for level in range(101):
            share = max(0, (level - 23) / 77) ** 2      # of the limits at level 100
            yield Row(entry=1000 + 101 * (vocation - 1) + level, vocation_id=vocation, level=level,
                      attr_class=[ATTACK, DEFENCE, HEALTH],
                      attr_value=[round(top * share) for top in (41600, 20800, 416000)])


def build():
    table('talent_tree_info', [Row(entry=k, book=k + 1, book_name=28011 + 10 * k, icon=k + 1) for k in range(3)])
    rows = []
    for entry in range(15):
        book, place = divmod(entry, 5)
        is_last = place == 4
        rows.append(Row(entry=entry, book=book + 1, book_name=28011 + 10 * book, cost_points=2 if is_last else 1,
                        attr_class=[HEALTH, ATTACK], attr_value=[100, 0], drop=303000 if is_last else 0,
                        coordinate=PLACES[book % 2][place]))
    table('talent_info',
          rows + [Row(entry=15, book=4, attr_class=[HEALTH, ATTACK], attr_value=[100, 0], coordinate='0')])
    table('talent_upgrade_cost', training_prices())
    table('talent_attr_max', training_limits())
    table('talent_attr_rand', training_results())
    table('talent_skill',
          [Row(entry=1000 + 40 * (quality - 1) + 10 * (vocation - 1) + level, vocation_id=vocation, quality=quality,
               level=level, skill_id=8100000 + vocation * 1000 + quality * 100 + level, unlock_ability=ability)
           for quality in range(1, 6) for vocation in range(1, 5) for level, ability in enumerate(UNLOCK, 1)])
