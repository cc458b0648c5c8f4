"""Dragon souls (four statues with eight slots each) and dragon crystals."""
from attributes import *
from items import CRYSTAL_NAMES, VARIANTS
from power_spells import CRYSTALS, crystal_skill
from rows import *

# What a slot of the first three statues gives at each level: health, attack, defence, and a probability
SLOTS = [(470, 40, 70, .005), (670, 60, 100, .005), (1000, 80, 150, .005), (1400, 105, 200, .01), (1800, 135, 260, .01),
         (2400, 180, 340, .01), (3150, 230, 440, .015), (4000, 300, 560, .015), (5000, 380, 700, .015),
         (6100, 470, 860, .02), (7300, 570, 1040, .02), (8600, 680, 1240, .02), (10000, 800, 1460, .02),
         (11500, 930, 1700, .02), (13200, 1080, 1960, .02)]
OIL = [5, 10, 30, 50, 100, 150, 225, 300, 380, 470, 570, 680, 800, 930, 1070]
RATES = {1: (CRIT, ANTI_CRIT), 2: (ANTI_BLOCK, DEALS), 3: (BLOCK, TAKES_LESS)}
LAST_STATUE_TOTAL = (81890, 9800, 6870)              # what all slots of the fourth statue give together
BASE = [HEALTH, ATTACK, DEFENCE, CRIT, ANTI_CRIT, BLOCK, ANTI_BLOCK, DEALS, TAKES_LESS]


def slots(soul, level):
    """Attributes and values of the eight slots: health, attack and defence twice each, then two probabilities."""
    if soul < 4:
        health, attack, defence, rate = SLOTS[level] if level < 15 else (0, 0, 0, 0)
        rates = RATES[soul]
    else:
        values = []
        for kind, total in enumerate(LAST_STATUE_TOTAL):
            everything = sum(row[kind] for row in SLOTS)
            shares = [round(total * row[kind] / everything, -1) for row in SLOTS[:-1]]
            values.append((shares + [total - sum(shares)])[level] if level < 15 else 0)
        health, attack, defence = values
        rates = (BLOCK, ANTI_BLOCK) if level < 9 else (DEALS, TAKES_LESS)
        rate = .01 if level < 9 else .005 if level < 12 else .01 if level < 15 else 0
    return ([HEALTH, HEALTH, ATTACK, ATTACK, DEFENCE, DEFENCE, *rates],
            [health, health, attack, attack, defence, defence, rate, rate])


def statues():
    """What each level of a statue's slots costs and gives."""
    for soul in range(1, 5):
        for level in range(16):
            top = level == 15
            classes, values = slots(soul, level)
            yield Row(id=1000 + 100 * (soul - 1) + level, entry=soul, dragon_soul_level=level,
                      cost_item_id=[0 if top else 212001] * 8, cost_item_num=[0 if top else OIL[level]] * 8,
                      attr_class=classes, attr_effect_val=values)


def statue_levels():
    """What the next level of a whole statue costs and gives, once all of its slots are full."""
    oil = [25, 50, 120, 225, 330, 450, 600, 780, 980, 1200, 1450, 1720, 2000, 2300, 2650]
    gold = [200000, 300000, 500000, 800000, 1100000, 1500000, 1900000, 2400000, 2900000, 3500000, 4100000, 4800000,
            5500000, 6300000, 7200000]
    best = [(212002, 5), (212002, 10), (212002, 20), (212003, 5), (212003, 10), (212003, 15), (212003, 25),
            (212004, 15), (212004, 25), (212004, 40), (212005, 15), (212005, 25), (212005, 40), (212006, 15),
            (212006, 25)]
    need = [1, 10, 20, 30, 40, 50, 55, 58, 61, 64, 67, 70, 73, 76, 78, 80]
    for soul in range(1, 5):
        total = dict.fromkeys(BASE, 0)
        for level in range(16):
            bonus = level / 10
            # The bonus raises health, attack and defence, but no probabilities
            values = [round(total[kind] * (1 + bonus) if kind < 10000 else total[kind], 4) for kind in BASE]
            price = [[ITEM, 212001, oil[level]], [ITEM, 1, gold[level]], [ITEM, *best[level]]] if level < 15 else []
            yield Row(id=1000 + 100 * (soul - 1) + level, entry=soul, require_level=need[level],
                      dragon_soul_level=level, upgrade_percent=.1 if level < 15 else 0, all_upgrade_percent=bonus,
                      cost_item=as_json(price), attr_class=BASE, attr_val=values)
            for kind, value in zip(*slots(soul, level)):
                total[kind] += value


PICTURE = {1: 'dragon_6', 2: 'dragon_3', 3: 'dragon_1', 4: 'dragon_4', 5: 'dragon_2'}
TEMPER = ['急性子，話還沒說完就噴火。', '常常忘記自己飛到哪裡。', '背上長著樹，走得很慢。', '鬍子永遠是濕的，會唱歌。',
          '每天都是第一個起床的。']
DEEDS = ['對所有敵人噴火，還會燒兩回合', '打正前方的前排更痛', '全隊火冒三丈，傷害提高', '濃霧罩住兩個敵人，可能看不見',
         '帶錯路，一個敵人可能分不清方向', '輕手輕腳，全隊怒氣來得更快', '每人一層石鱗，擋下一些傷害',
         '打在石鱗上的，力道變小', '躲在山影裡，健康的隊友更耐打', '細雨兩回合，慢慢恢復生命', '退潮，帶走敵人的怒氣',
         '大潮，每人都恢復一大口生命', '第一聲啼，全隊多存能量', '看得清清楚楚，打控制型敵人更痛',
         '天亮得刺眼，照痛所有敵人']
USUAL = len(CRYSTAL_NAMES)      # crystals; the others are variants of them
SHARDS = {crystal: (210001 if k < USUAL else 210004) + k for k, crystal in enumerate(CRYSTALS)}


def crystals():
    names = CRYSTAL_NAMES + VARIANTS
    for k, (crystal, (kind, quality, _)) in enumerate(CRYSTALS.items()):
        base = 3 * (kind - 1) + quality - 3         # the usual crystal of that dragon and quality
        dragon, part = CRYSTAL_NAMES[base][:2], CRYSTAL_NAMES[base][2]
        left = {'鱗': '一片鱗', '角': '一截角', '心': '一點心跳'}[part]
        about = set_text(9850001 + base, '%s留下來的%s。%s' % (dragon, left, TEMPER[kind - 1]))
        yield Row(entry=crystal, catalog=kind, quality=quality, compose_item_id=SHARDS[crystal],
                  compose_item_num={3: 40, 4: 80, 5: 120}[quality], destory_cost_num=100,
                  name=set_text(9820001 + k if k < USUAL else 9820004 + k, names[k]), icon=98000010 + 10 * k,
                  image_id=PICTURE[kind], desc_id=about, battle_desc_id=9820001 + base,
                  opid='0' if k < USUAL else '1001,1002')


# By quality: attack, defence and health at level 1, what each level adds to them, and how fast the experience rises
START = {3: (630, 520, 4200, 20, 200 / 12, 215, 30),
         4: (880, 720, 5700, 30, 27, 275, 37),
         5: (1155, 946, 7360, 40, 37, 340, 45)}


def levels():
    for k, (crystal, (kind, quality, _)) in enumerate(CRYSTALS.items()):
        *first, a, b, c, step = START[quality]
        for level in range(1, 101):
            need = 58 if level <= 13 else 58 + (level - 13) * 42 // 87
            yield Row(id=1000 + 100 * k + level, entry=crystal, required_player_level=need, level=level,
                      need_exp=1000 + step * level * (level - 1), attr_class=[ATTACK, DEFENCE, HEALTH],
                      attr_effect=[round(v + g * (level - 1)) for v, g in zip(first, (a, b, c))], max_level=need)


def stars():
    bars, feed = [300, 1000, 3000, 6000, 12000, 21000, 32000, 46000, 64000, 0], [2, 5, 12, 20, 30, 42, 56, 72, 90, 0]
    need, gold = [0, 5, 15, 25, 35, 42, 49, 56, 63, 70], [300000, 500000, 900000, 1400000, 2100000, 3000000, 4200000,
                                                          5800000, 8000000, 0]
    dust, shards = [60, 120, 220, 350, 520, 720, 960, 1250, 1600, 0], [10, 20, 40, 70, 115, 175, 250, 340, 450, 0]
    third = {1: CRIT, 2: ANTI_CRIT, 3: TAKES_LESS, 4: BLOCK, 5: DEALS}
    number = 0
    for crystal, (kind, quality, _) in CRYSTALS.items():
        texts = [set_text(9860001 + n, DEEDS[n] + '。') for n in range(3 * (kind - 1), 3 * kind)]
        for star in range(10):
            number += 1
            top = star == 9
            factor = {3: 1, 4: 1.5, 5: 2}[quality]
            base = [round(400 * star ** 1.4319 * factor, -1), round(140 * star ** 1.573 * factor, -1),
                    .1 if top else .01 * star]
            if top and quality == 5:
                base[:2] = [18600, 8880]
            yield Row(id=number, entry=crystal, star_level=star, required_level=need[star], exp=bars[star],
                      add_exp=feed[star] * 10, level_up_item_id=0 if top else 213001, level_up_item_num=feed[star],
                      star_up_item_id=[0, 0, 0] if top else [1, 213001, SHARDS[crystal]],
                      star_up_item_num=[gold[star], dust[star], shards[star]], attr_class=[2001, 3001, third[kind]],
                      attr_base=base, attr_grow=[11 * factor * (1 + star / 3), 4 * factor * (1 + star / 3), 0],
                      skill=[crystal_skill(crystal, slot, star) for slot in range(3)], skill_desc_=texts)


def build():
    table('dragon_soul', statues())
    table('dragon_soul_upgrade', statue_levels())
    table('dragon_crystal_info', crystals())
    table('dragon_crystal_level_up', levels())
    table('dragon_crystal_star_up', stars())
