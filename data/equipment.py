"""Equipment with its five kinds of upgrades, and artifacts."""
import math

from attributes import *
from heroes import CRAFT, VARIANT, WEAR
from people import HEROES, HERO_OF
from rows import *


def curve(*points):
    """A function through the given (x, value) points, which grows exponentially between them."""
    def at(x):
        before = max((p for p in points if p[0] <= x), default=points[0])
        after = min((p for p in points if p[0] >= x), default=points[-1])
        if before[0] == after[0]:
            return before[1]
        return before[1] * (after[1] / before[1]) ** ((x - before[0]) / (after[0] - before[0]))
    return at


def pieces():
    number = 140001
    for entry, hero in [(hero.id, hero) for hero in HEROES] + [(VARIANT, HERO_OF['柳弦'])]:
        for position in range(4):
            number += 10
            wear = WEAR.get(hero.vocation, ('帽', '衣', '鞋'))
            name = CRAFT[hero.home] + wear[position - 1] if position else hero.weapon
            yield Row(entry=entry * 10 + position, name=set_text(number, name), icon=entry * 10 + position)


def strengthening():
    """The gold for each level of a piece."""
    cost = curve((1, 10), (2, 12), (3, 14), (4, 16), (5, 23), (10, 76), (29, 1020), (53, 4249), (240, 168845))
    for position in range(4):
        for level in range(1, 241):
            yield Row(position=position, level=level, cost_value=round(cost(level)))


# The weapon's attack by the number of its quality steps, and what each strengthening adds
WEAPON_ATTACK, WEAPON_GROWTH = curve((0, 16), (7, 830), (16, 5500)), curve((0, 2), (7, 16), (16, 32))
# What each of the four pieces gives: attributes, and their values as shares of the weapon's attack
GIVES = [([ATTACK, 0, 0, 0], [1, 0, 0, 0]),
         ([DEFENCE, 0, 0, 0], [.5, 0, 0, 0]),
         ([HEALTH, 0, 0, 0], [10, 0, 0, 0]),
         ([ATTACK, HEALTH, 0, 0], [.5, 5, 0, 0])]
# The steps of quality: their codes (21 is green +1), the player level that the next one needs, and what it costs
CODES = [10, 20, 21, 30, 31, 32, 33, 40, 41, 42, 43, 44, 50, 51, 52, 53, 54]
NEED = [5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60, 65, 70, 76, 82, 0]
INGOTS = [1, 1, 2, 3, 4, 5, 7, 9, 11, 13, 15, 18, 21, 24, 27, 30, 0]
GRIT = [0, 0, 3, 5, 8, 12, 20, 120, 130, 140, 150, 160, 60, 80, 100, 130, 0]


def qualities():
    """For each piece and quality: its attributes, and what the next quality costs."""
    gold = curve((0, 541), (2, 7358), (7, 173320), (15, 2600000))
    for position in range(4):
        classes, shares = GIVES[position]
        for k, code in enumerate(CODES):
            following = CODES[k + 1] if k < 16 else 0
            ingot = 10200 if following < 30 else 10000 + following * 10
            grit = 10090 + following // 10 * 100
            yield Row(entry=position * 17 + k + 1, position=position, quality=code, next_quality=following,
                      required_player_level=NEED[k], item=[ingot if following else 0, grit if GRIT[k] else 0],
                      amount=[INGOTS[k], GRIT[k]], gold=round(gold(k)) if following else 0, attr_class=classes,
                      attr_base=[round(WEAPON_ATTACK(k) * share) for share in shares],
                      attr_grow=[round(WEAPON_GROWTH(k) * share, 1) for share in shares])


def awakenings():
    gold = curve((1, 80000), (6, 470000), (12, 1560000), (15, 3900000))
    stones = curve((1, 1), (6, 5), (12, 19), (15, 60))
    main, share = curve((1, 320), (12, 8768), (15, 20500)), curve((1, 100), (12, 2100), (15, 3000))
    level_needed = [1, 10, 20, 30, 35, 40, 45, 50, 55, 60, 65, 70, 75, 80, 85]
    gives = {1: ([DEFENCE, DEFENCE_SHARE, 0, 0], (1, 1, 0, 0)),
             2: ([HEALTH, HEALTH_SHARE, 0, 0], (9, 1, 0, 0)),
             3: ([ATTACK, HEALTH, ATTACK_SHARE, HEALTH_SHARE], (1, 18480 / 20500, .5, .5))}
    for position, (classes, parts) in gives.items():
        for level in range(1, 16):
            values = [(share if kind % 10 == 2 else main)(level) * part for kind, part in zip(classes, parts)]
            yield Row(id=(position - 1) * 15 + level, position=position, level=level,
                      required_player_level=level_needed[level - 1], item=[411, 412 if level > 12 else 0],
                      amount=[round(stones(level)), (level - 12) * 8 + (level == 15) if level > 12 else 0],
                      gold=round(gold(level), -4), attr_class=classes, attr_base=[round(v) for v in values])


def refining():
    need = curve((1, 30), (10, 870), (16, 2450), (50, 30760))
    gives = [([ATTACK, CRIT, 0, 0], (96, .006)),
             ([DEFENCE, ANTI_CRIT, 0, 0], (48, .006)),
             ([HEALTH, BLOCK, 0, 0], (960, .006)),
             ([ATTACK, HEALTH, ANTI_BLOCK, 0], (44, 550, .006))]
    for position, (classes, each) in enumerate(gives):
        for level in range(1, 51):
            yield Row(entry=position * 50 + level, position=position, level=level, exp=round(need(level), -1),
                      attr_class=classes, attr_base=[round(v * level, 3) for v in each] + [0] * (4 - len(each)))


def special_refining():
    """Eight small steps in each level, then the next level."""
    price = curve((1, 75), (20, 40500))
    for position, classes in ((4, [ATTACK, ATTACK_SHARE, ANTI_BLOCK, 0]), (5, [HEALTH, HEALTH_SHARE, BLOCK, 0])):
        scale = 1 if position == 4 else 10
        number = 0 if position == 4 else 188
        for level in range(21):
            for micro in range(0 if level else 1, 9 if level < 20 else 1):
                number += 1
                value = 16 * micro if level == 0 else 176 + 2244 * (level - 1 + micro / 9) / 19
                amount = 25 if level == 0 else price(level) * (2 / 3 if micro else 1)
                yield Row(entry=number, position=position, level=level, micro_level=micro, amount=round(amount),
                          attr_class=classes, attr_base=[round(value * scale), 200 * level, round(.02 * level, 2), 0])


# Artifacts: catalog, ids from the worst to the best, name, second attribute of refining
ARTIFACTS = [(1, (23000, 24000, 25010), '磨刀石', CRIT),
             (2, (23010, 24010, 25020), '胡椒罐', DEALS),
             (3, (23030, 24030, 25030), '風箱', ANGER),
             (101, (23500, 24500, 25040), '鍋蓋', BLOCK),
             (102, (23510, 24510, 25050), '厚棉被', TAKES_LESS),
             (103, (23520, 24520, 26120), '節拍器', ENERGY)]
AGES = ['舊', '好', '祖傳']
ARTIFACT_FOOD = [(23990, 3, '擦亮布', 200), (24990, 4, '蜂蠟', 1000), (25990, 5, '銀亮粉', 3000)]
# By quality: attack, percentage, factor of refining
POWER = {3: (30, 100, 1), 4: (54, 200, 1.6), 5: (100, 400, 2.6), 6: (180, 600, 25300 / 6600)}
# By quality: experience, chance and most tries to find a piece, the same to rob one, whether one piece is needed first
SEARCH = {3: (100, .7, 2, .7, 2, 0),
          4: (1000, .4, 5, .6, 3, 1),
          5: (3000, .2, 10, .3, 8, 1),
          6: (5000, .1, 20, .15, 15, 1)}


def wearable_artifacts():
    for catalog, entries, name, more in ARTIFACTS:
        for age, entry in enumerate(entries):
            yield entry, catalog, entry // 1000 - 20, AGES[age] + name, more


def piece_items(entry, count):
    first = {26120: 26150}.get(entry, entry)
    return [first + k for k in range(1, count + 1)] + [0] * (6 - count)


def artifacts():
    rows = []
    for entry, catalog, quality, name, _ in wearable_artifacts():
        attack, percent, _ = POWER[quality]
        exp, seek, seek_most, rob, rob_most, need = SEARCH[quality]
        scale, kind = (1, 2000) if catalog < 100 else (10, 1000)
        best = entry == 26120
        rows.append(Row(entry=entry, name=add_text(name), quality=quality, catalog=catalog,
                        icon=261200 if best else entry, item=piece_items(entry, quality), exp=exp, explore_rate=seek,
                        explore_must_times=seek_most, rob_rate=rob, rob_must_times=rob_most, can_equip=1,
                        need_piece=need, attr_class=[kind + 1, kind + 2, 0], attr_base=[attack * scale, percent, 0],
                        attr_grow=[attack * scale / 5, percent / 5, 0], sub_item=[26005 if best else 0, 0],
                        sub_item_amount=[int(best), 0], icon_spe=54321 if best else 0,
                        lang_spe=set_text(91101001, '祖傳的，只有一個。') if best else 0))
    for entry, quality, name, exp in ARTIFACT_FOOD:
        _, seek, seek_most, rob, rob_most, _ = SEARCH[quality]
        rows.append(Row(entry=entry, name=add_text(name), quality=quality, icon=entry, item=piece_items(entry, quality),
                        exp=exp, explore_rate=seek, explore_must_times=seek_most, rob_rate=rob, rob_must_times=rob_most,
                        attr_class=[0] * 3, attr_base=[0] * 3, attr_grow=[0] * 3, sub_item=[0, 0],
                        sub_item_amount=[0, 0]))
    return rows


def artifact_levels():
    need = curve((1, 32), (10, 160), (19, 356), (100, 21586))
    for level in range(1, 101):
        part = round(need(level))
        yield Row(level=level, required_player_level=level, quality_3_exp=part * 3, quality_4_exp=part * 4,
                  quality_5_exp=part * 5, quality_6_exp=math.ceil(part * 6 / 10) * 10)


def artifact_refining():
    micro = [1, 2, 3, 4, 6, 8, 10, 13, 16, 20, 24, 29, 34, 40, 46, 53, 60, 68, 77, 87, 0]
    copies = [0, 1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 8, 9, 9, 10, 0]
    gold = [30000, 60000, 100000, 150000, 200000, 300000] + [round(300000 * 1.22 ** n, -4) for n in range(1, 15)] + [0]
    number = 0
    for entry, catalog, quality, name, more in sorted(wearable_artifacts()):
        factor = POWER[quality][2]
        scale, kind = (1, ATTACK) if catalog < 100 else (10, HEALTH)
        for level in range(21):
            number += 1
            value = 33 * level * factor * scale
            second = {ENERGY: 15 + 5 * level, ANGER: 5 + 5 * level}.get(more, round(.01 + .008 * level, 3))
            top = quality > 4 and level == 20
            yield Row(entry=number, artifact_entry=entry, level=level,
                      required_player_level=1 if level < 5 else 35 + 4 * (level - 5), micro_amount=micro[level],
                      break_amount=micro[level] * 3, artifact_amount=copies[level], gold=gold[level],
                      attr_class=[kind, more, 0], attr_base=[round(value), second, 0],
                      attr_micro_grow=[round(3 * factor * scale, 1) if level < 20 else 0, 0, 0],
                      spell=[2400102 if top else 0] + [0] * 4, xattr_class=[kind if top else 0] + [0] * 5,
                      xattr_base=[(112000 if quality == 6 else 60000) * scale // 10 if top else 0] + [0] * 5)


def build():
    table('equip_info', pieces())
    table('equip_levelup_cost', strengthening())
    table('equip_upquality_info', qualities())
    table('equip_awaken_info', awakenings())
    table('equip_refine_normal_info', refining())
    table('equip_refine_special_info', special_refining())
    table('artifact_info', artifacts(), by='entry')
    table('artifact_levelup', artifact_levels())
    table('artifact_refine', artifact_refining())
