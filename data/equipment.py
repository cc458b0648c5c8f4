"""What heroes wear: four pieces that grow in five ways, and the household things that once saved the day."""
import math

from heroes import CRAFT, VARIANT, WEAR
from people import WHO
from rows import *

GOLD = 1


def curve(*points):
    """A value for every step from fixed ones: between two of them it grows by the same share each time."""
    def at(x):
        before = max((p for p in points if p[0] <= x), default=points[0])
        after = min((p for p in points if p[0] >= x), default=points[-1])
        if before[0] == after[0]:
            return before[1]
        return before[1] * (after[1] / before[1]) ** ((x - before[0]) / (after[0] - before[0]))
    return at


def pieces():
    number = 140001
    people = {w[0]: w for w in WHO}
    for entry in [w[0] for w in WHO] + [VARIANT]:
        w = people.get(entry) or people[3021]
        for position in range(4):
            number += 10
            name = w[7] if position == 0 else CRAFT[w[4]] + WEAR.get(w[3], ('帽', '衣', '鞋'))[position - 1]
            yield entry * 10 + position, say(number, name), entry * 10 + position


def strengthening():
    cost = curve((1, 10), (2, 12), (3, 14), (4, 16), (5, 23), (10, 76), (29, 1020), (53, 4249), (240, 168845))
    for position in range(4):
        for level in range(1, 241):
            yield position, level, round(cost(level))


# What each place gives, in parts of the weapon's attack
GIVES = [([2001, 0, 0, 0], [1, 0, 0, 0]), ([3001, 0, 0, 0], [.5, 0, 0, 0]), ([1001, 0, 0, 0], [10, 0, 0, 0]), ([2001, 1001, 0, 0], [.5, 5, 0, 0])]
CODES = [10, 20, 21, 30, 31, 32, 33, 40, 41, 42, 43, 44, 50, 51, 52, 53, 54]
NEED = [5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60, 65, 70, 76, 82, 0]
INGOTS = [1, 1, 2, 3, 4, 5, 7, 9, 11, 13, 15, 18, 21, 24, 27, 30, 0]
GRIT = [0, 0, 3, 5, 8, 12, 20, 120, 130, 140, 150, 160, 60, 80, 100, 130, 0]


def qualities():
    attack, growth, gold = curve((0, 16), (7, 830), (16, 5500)), curve((0, 2), (7, 16), (16, 32)), curve((0, 541), (2, 7358), (7, 173320), (15, 2600000))
    for position in range(4):
        classes, shares = GIVES[position]
        for k, code in enumerate(CODES):
            following = CODES[k + 1] if k < 16 else 0
            ingot = 10200 if following < 30 else 10000 + following * 10
            grit = 10090 + following // 10 * 100
            yield (position * 17 + k + 1, position, code, following, NEED[k], [ingot if following else 0, grit if GRIT[k] else 0], [INGOTS[k], GRIT[k]], round(gold(k)) if following else 0, classes,
                   [float(round(attack(k) * share)) for share in shares], [round(growth(k) * share, 1) for share in shares])


def awakenings():
    gold = curve((1, 80000), (6, 470000), (12, 1560000), (15, 3900000))
    stones = curve((1, 1), (6, 5), (12, 19), (15, 60))
    main, share = curve((1, 320), (12, 8768), (15, 20500)), curve((1, 100), (12, 2100), (15, 3000))
    level_needed = [1, 10, 20, 30, 35, 40, 45, 50, 55, 60, 65, 70, 75, 80, 85]
    gives = {1: ([3001, 3002, 0, 0], (1, 1, 0, 0)), 2: ([1001, 1002, 0, 0], (9, 1, 0, 0)), 3: ([2001, 1001, 2002, 1002], (1, 18480 / 20500, .5, .5))}
    for position, (classes, parts) in gives.items():
        for level in range(1, 16):
            values = [(share if kind % 10 == 2 else main)(level) * part for kind, part in zip(classes, parts)]
            yield ((position - 1) * 15 + level, position, level, level_needed[level - 1], [411, 412 if level > 12 else 0], [round(stones(level)), (level - 12) * 8 + (level == 15) if level > 12 else 0],
                   round(gold(level), -4), classes, [float(round(v)) for v in values])


def refining():
    need = curve((1, 30), (10, 870), (16, 2450), (50, 30760))
    gives = [([2001, 20001, 0, 0], (96, .006)), ([3001, 21001, 0, 0], (48, .006)), ([1001, 23001, 0, 0], (960, .006)), ([2001, 1001, 24001, 0], (44, 550, .006))]
    for position, (classes, each) in enumerate(gives):
        for level in range(1, 51):
            yield position * 50 + level, position, level, round(need(level), -1), classes, [round(v * level, 3) for v in each] + [0.0] * (4 - len(each))


def special_refining():
    """Eight small steps in every level, and the break into the next."""
    price = curve((1, 75), (20, 40500))
    for position, classes in ((4, [2001, 2002, 24001, 0]), (5, [1001, 1002, 23001, 0])):
        scale = 1 if position == 4 else 10
        number = 0 if position == 4 else 188
        for level in range(21):
            for micro in range(0 if level else 1, 9 if level < 20 else 1):
                number += 1
                value = 16 * micro if level == 0 else 176 + 2244 * (level - 1 + micro / 9) / 19
                amount = 25 if level == 0 else price(level) * (2 / 3 if micro else 1)
                yield number, position, level, micro, round(amount), classes, [float(round(value * scale)), 200.0 * level, round(.02 * level, 2), 0.0]


# Household things: catalog, entries by age, name, what refining gives beside the main attribute
THINGS = [(1, (23000, 24000, 25010), '磨刀石', 20001), (2, (23010, 24010, 25020), '胡椒罐', 26001), (3, (23030, 24030, 25030), '風箱', 10001),
          (101, (23500, 24500, 25040), '鍋蓋', 23001), (102, (23510, 24510, 25050), '厚棉被', 27001), (103, (23520, 24520, 26120), '節拍器', 18001)]
AGES = ['舊', '好', '祖傳']
SAME_FOOD = [(23990, 3, '擦亮布', 200), (24990, 4, '蜂蠟', 1000), (25990, 5, '銀亮粉', 3000)]
POWER = {3: (30, 100, 1), 4: (54, 200, 1.6), 5: (100, 400, 2.6), 6: (180, 600, 25300 / 6600)}
FINDS = {3: (100, .7, 2, .7, 2, 0), 4: (1000, .4, 5, .6, 3, 1), 5: (3000, .2, 10, .3, 8, 1), 6: (5000, .1, 20, .15, 15, 1)}


def wearable():
    for catalog, entries, name, more in THINGS:
        for age, entry in enumerate(entries):
            yield entry, catalog, entry // 1000 - 20, AGES[age] + name, more


def parts(entry, count):
    first = {26120: 26150}.get(entry, entry)
    return [first + k for k in range(1, count + 1)] + [0] * (6 - count)


def artifacts():
    rows = []
    for entry, catalog, quality, name, _ in wearable():
        attack, percent, _ = POWER[quality]
        exp, seek, seek_most, rob, rob_most, need = FINDS[quality]
        scale, kind = (1, 2000) if catalog < 100 else (10, 1000)
        best = entry == 26120
        rows.append((entry, words(name), quality, catalog, 261200 if best else entry, parts(entry, quality), exp, seek, seek_most, rob, rob_most, 1, need, [kind + 1, kind + 2, 0],
                     [float(attack * scale), float(percent), 0.0], [attack * scale / 5, percent / 5, 0.0], [26005 if best else 0, 0], [int(best), 0], 54321 if best else 0, say(91101001, '祖傳的，只有一個。') if best else 0, 0))
    for entry, quality, name, exp in SAME_FOOD:
        _, seek, seek_most, rob, rob_most, _ = FINDS[quality]
        rows.append((entry, words(name), quality, 0, entry, parts(entry, quality), exp, seek, seek_most, rob, rob_most, 0, 0, [0] * 3, [0.0] * 3, [0.0] * 3, [0, 0], [0, 0], 0, 0, 0))
    return sorted(rows)


def artifact_levels():
    need = curve((1, 32), (10, 160), (19, 356), (100, 21586))
    for level in range(1, 101):
        part = round(need(level))
        yield level, level, part * 3, part * 4, part * 5, math.ceil(part * 6 / 10) * 10


def artifact_refining():
    micro = [1, 2, 3, 4, 6, 8, 10, 13, 16, 20, 24, 29, 34, 40, 46, 53, 60, 68, 77, 87, 0]
    copies = [0, 1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 8, 9, 9, 10, 0]
    gold = [30000, 60000, 100000, 150000, 200000, 300000] + [round(300000 * 1.22 ** n, -4) for n in range(1, 15)] + [0]
    number = 0
    for entry, catalog, quality, name, more in sorted(wearable()):
        factor = POWER[quality][2]
        scale, kind = (1, 2001) if catalog < 100 else (10, 1001)
        for level in range(21):
            number += 1
            value = 33 * level * factor * scale
            second = (15 if more == 18001 else 5) + 5 * level if more in (18001, 10001) else round(.01 + .008 * level, 3)
            top = quality > 4 and level == 20
            yield (number, entry, level, 1 if level < 5 else 35 + 4 * (level - 5), micro[level], micro[level] * 3, copies[level], gold[level], [kind, more, 0], [float(round(value)), float(second), 0.0],
                   [round(3 * factor * scale, 1) if level < 20 else 0.0, 0.0, 0.0], [2400102 if top else 0] + [0] * 4, [kind if top else 0] + [0] * 5, [(112000 if quality == 6 else 60000) * scale // 10 if top else 0] + [0] * 5)


def build():
    table('equip_info', 'entry name icon', pieces())
    table('equip_levelup_cost', 'position level cost_value', strengthening())
    table('equip_upquality_info', 'entry position quality next_quality required_player_level item amount gold attr_class attr_base attr_grow', qualities())
    table('equip_awaken_info', 'id position level required_player_level item amount gold attr_class attr_base', awakenings())
    table('equip_refine_normal_info', 'entry position level exp attr_class attr_base', refining())
    table('equip_refine_special_info', 'entry position level micro_level amount attr_class attr_base', special_refining())
    table('artifact_info', 'entry name quality catalog icon item exp explore_rate explore_must_times rob_rate rob_must_times can_equip need_piece attr_class attr_base attr_grow sub_item sub_item_amount icon_spe lang_spe is_lock',
          artifacts())
    table('artifact_levelup', 'level required_player_level quality_3_exp quality_4_exp quality_5_exp quality_6_exp', artifact_levels())
    table('artifact_refine', 'entry artifact_entry level required_player_level micro_amount break_amount artifact_amount gold attr_class attr_base attr_micro_grow spell xattr_class xattr_base', artifact_refining())
