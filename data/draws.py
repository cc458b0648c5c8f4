"""Calling heroes, and the wish tree."""
import itertools

from rows import *
from people import HEROES
from tasks import picture

BY_NAME = {name: entry for entry, name, *_ in HEROES}
WICKS = {entry: (30 if last == 3 and first == 2 else 80) for entry, name, weapon, vocation, first, last in HEROES}

COMMON = [410010, 410020, 410030, 410040, 410050, 410060, 410080, 410100, 410110, 410130, 410540, 410580, 410600, 410640, 410120]
SIDE = [410510, 410520, 410530, 410550, 410570, 410610, 410620, 410630, 410650, 410660]
LATER = [410510, 410520, 410530, 410540, 410550, 410570, 410580, 410590, 410600, 410610, 410620, 410630, 410640, 410650, 410660]
# who stands behind a drop, the same in every group
WHO = {410010: '柳弦', 410020: '緋燈', 410030: '騰霞', 410040: '開山', 410050: '海棠', 410060: '煙雨', 410070: '柴扉', 410080: '青花', 410090: '斗翁', 410100: '霜華', 410110: '滴答', 410120: '織星', 410130: '烏啼',
       410540: '曇香', 410580: '咚咚', 410600: '竹馬', 410640: '翰林'}


def groups():
    wide = COMMON[:6] + [410070] + COMMON[6:7] + [410090] + COMMON[7:]
    rows = [(1, d, BY_NAME[WHO[d]], 10) for d in COMMON]
    rows += [(2, d, 0, 100 if k < 5 else 150) for k, d in enumerate(SIDE)]
    rows += [(11, d, BY_NAME[WHO[d]], 0 if d in (410040, 410070, 410090) else 10) for d in wide]
    rows += [(12, d, 0, 150 if d in (410580, 410610, 410630, 410660) else 0 if d in (410590, 410620, 410640, 410650) else 100) for d in LATER]
    rows += [(3, 411000, 0, 10), (4, 412000, 0, 10), (41, 412100, 0, 10)]
    rows += [(g, 415100 + 100 * (g - 5), 0, 10) for g in range(5, 10)]
    rows += [(13, d, BY_NAME[WHO[d]], 0 if d == 410020 else 10) for d in (410020, 410030, 410130, 410100)]
    return [(k + 1,) + r for k, r in enumerate(rows)]


def orders():
    yield 1, 1, '[[4,100]]', 0
    for n in range(1, 41):
        yield (2, n, '[[1,100]]', 1) if n % 10 == 0 else (2, n, '[[3,50],[2,50]]', 0) if n % 10 == 4 else (2, n, '[[3,100]]', 0)
    eight = {2, 6, 10, 12, 16, 20, 22, 26, 32, 36, 40}
    two = {3, 9, 13, 19, 23, 29, 33, 39}
    for n in range(1, 41):
        if n == 30:
            yield 3, n, '[[6,100]]', 2
        elif n % 10 == 1:
            yield 3, n, '[[7,40],[8,20],[9,40]]', 0
        elif n in eight:
            yield 3, n, '[[8,100]]', 0
        elif n in two:
            yield 3, n, '[[7,50],[9,50]]', 0
        elif n % 10 in (4, 8):
            yield 3, n, '[[7,30],[8,40],[9,30]]', 0
        elif n % 10 == 5:
            yield 3, n, '[[5,100]]', 1
        else:
            yield 3, n, '[[5,40],[6,2],[7,3],[8,25],[9,30]]', 0


TIMED = [(3051, 1, 203), (3081, 3, 204), (3141, 5, 205), (3151, 6, 206), (3121, 7, 207), (4251, 10, 209), (3211, 16, 307), (3221, 17, 308)]


def timed():
    for hero, prize, stage in TIMED:
        d = 3000000 + prize
        yield hero, 0, HERO, hero, d, d, d, 100, 0.0, stage, ITEM, hero
    for k in range(10):
        crystal, d = 1003 + 1000 * (k % 5), 3000011 + k if k < 5 else 3000013 + k
        yield 1003 + 1000 * k, 1, CRYSTAL, crystal, d, d, d, 100, 0.0, 302 + k % 5, ITEM, 210003 + 3 * (k % 5)


MYSTERY = [(1, ['九璃', '森嚴', '雲豆']),
           (2, ['糯米', '洪鐘', '柳弦', '騰霞', '烏啼', '海棠', '斗翁', '霜華', '滴答', '織星', '青花']),
           (3, ['緋燈', '開山', '咚咚', '煙雨', '柴扉', '汐音', '翰林', '曇香', '竹馬', '石墩']),
           (4, ['蒼嵐', '磐岳', '鐵伯', '當歸', '老湯', '牧笛', '蜜兒'])]


def hero_draw(number, hero, share):
    """The hero himself seldom, his wicks often, and else something useful."""
    lots(number, (1.0, [(share, HERO, hero, 1), (180, hero, 5), (300, 20, 150), (200, 104, 4), (150, 411, 2), (100, 451, 10), (70 - share, 25, 1)]))


def shares(number, lot, rest, **named):
    """What the rules say of a lot, from the lot itself: a share for each thing that has a name there, and what is left."""
    prizes = DROPS[lot][0][1]
    whole, left = sum(prize[3] for prize in prizes), 100
    lines = []
    for name, thing in named.items():
        share = sum(prize[3] for prize in prizes if prize[:2] == thing) / whole * 100
        lines.append('%s：%g%%' % (name, round(share, 1)))
        left -= share
    say(number, '\n'.join(lines + ['%s：%g%%' % (rest, round(left, 1))]))


def pools():
    for d, name in WHO.items():
        drop(d, (HERO, BY_NAME[name], 1))
    rest = [e for e, n, w, v, first, last in HEROES if last == 3 and e not in {BY_NAME[n] for n in WHO.values()}]
    for k, d in enumerate(x for x in dict.fromkeys(LATER + SIDE) if x not in WHO):
        drop(d, (rest[k % len(rest)], 10))
    small = [(60, 102, 5), (40, 103, 2), (50, 20, 20), (40, 10200, 2), (30, 10390, 2), (20, 451, 1)]
    easy = [(12, e, 3) for e, n, w, v, first, last in HEROES if first == 2]
    # Who pays diamonds comes nearer to somebody, even when nobody comes
    wicks = [(10, e, 10) for e, n, w, v, first, last in HEROES if first == 2] + [(10, e, 6) for e, n, w, v, first, last in HEROES if first == last == 3]
    lots(411000, (1.0, wicks + [(60, 20, 150), (50, 103, 10), (40, 451, 10)]))
    lots(412000, (1.0, small + easy))
    lots(412100, (1.0, small + easy))
    for k in range(5):
        lots(415100 + 100 * k, (1.0, {0: [(20, 412, 1), (80, 411, 5)], 1: [(10, 412, 3)], 2: [(10, 500000 + e, 1) for e, *_ in HEROES],
                                      3: [(50, 411, 1), (50, 10390, 3), (30, 20, 20)], 4: [(50, 1, 20000), (40, 102, 5), (30, 10490, 1)]}[k]))
    drop(413500, (1, 5000))                                     # a small thanks with every call from the street corner
    drop(2330070, (HERO, BY_NAME['緋燈'], 1))                   # who answers the first call of all
    lots(413000, (1.0, [(10, HERO, BY_NAME[n], 1) for n in ('柳弦', '霜華', '斗翁', '騰霞')]))
    for hero, prize, stage in TIMED:
        hero_draw(3000000 + prize, hero, 12)
    for hero, prize in ((4101, 3000008), (4011, 3000023)):
        hero_draw(prize, hero, 10)
        drop(prize + 1, (HERO, hero, 1))
    for text, lot, hero in ((9504531, 3000000 + TIMED[0][1], TIMED[0][0]), (9504532, 3000008, 4101)):
        shares(text, lot, '藥水和其他材料', 主角本人=(HERO, hero), 主角燈芯=(ITEM, hero), 進階石=(ITEM, 20))
    for k in range(10):
        piece, crystal = 210003 + 3 * (k % 5), 1003 + 1000 * (k % 5)
        lots(3000011 + k if k < 5 else 3000013 + k, (1.0, [(8, CRYSTAL, crystal, 1), (220, piece, 3), (300, 213001, 20), (250, 212001, 10), (222, piece - 1, 2)]))
    shares(90100501, 3000011, '龍晶的角', 龍晶本身=(CRYSTAL, 1003), 龍晶的心=(ITEM, 210003), 龍鱗粉=(ITEM, 213001), 燈油=(ITEM, 212001))


def mystery():
    entry = 0
    for tier, names in MYSTERY:
        for name in names:
            entry += 1 + (entry == 16)
            d = 414000 + entry
            drop(d, (HERO, BY_NAME[name], 1))
            yield entry, tier, BY_NAME[name], d
    lots(414100, (1.0, [(50, 104, 3), (50, 20, 100), (30, 25, 1), (20, 412, 1)]))
    yield 33, 5, 0, 414100


LEVELS = [(330, 1, 1.0, 1.5), (990, 2, 1.0, 1.4), (1710, 2, 1.0, 1.0), (2850, 3, 1.0, .8), (4080, 3, 1.0, .7), (5400, 3, 1.0, .7), (7290, 4, 1.0, .6), (9360, 4, .9, .6), (12150, 4, .9, .5), (139600, 5, .8, .2)]
CHESTS = [1, 2, 2, 3, 3, 3, 4, 4, 5, 3]


def chests(month):
    before = 0
    for k, (count, (top, *_)) in enumerate(zip(CHESTS, LEVELS)):
        ends = [12550, 12950, 13450] if k == 9 else [before + (top - before) * (n + 1) // count // 10 * 10 if n < count - 1 else top for n in range(count)]
        prizes = [array([[20, 3, 30 + 10 * k], [20, 1, 30000 * (k + 1)]]) if n < count - 1 else array([[60, 24990, 1]]) if k == 9 else
                  array([[20, 3, 30 + 10 * k], [20, 1, 30000 * (k + 1)]] + ([[20, 452, 1 + k // 5]] if k else [])) for n in range(count)]
        pad = 5 - count
        yield (k + 1 + 30 * month, month, 0, 255, k + 1, count, prizes + [''] * pad, ends + [None] * pad, [1 + (n + 1 == count) * (2 if k >= 3 else 1) for n in range(count)] + [None] * pad)
        before = top


def pool(month):
    for k in range(10):
        a, b = 1 + round(k * 2 / 9), 3 + round(k * 5 / 9)
        c, d = 1 + round(k * 2 / 9), 2 + round(k * 2 / 9)
        low, high = nice(30000 + 170000 * k / 9), nice(50000 + 250000 * k / 9)
        yield k + 1 + 30 * month, month, 0, 255, k + 1, 91100172, array([[20, 200048, a, b, 30], [20, 200044, c, d, 50], [20, 1, low, high, 20]])


# What the tree asks for, day by day: a line, how the day counts it, three targets, and the way there
WISHES = [('花掉體力', 1, (60, 90, 120), 'jumpToLevel', 1), ('在競技場挑戰', 2, (5, 10, 15), 'jumpToArena', 0), ('奪寶', 3, (2, 4, 6), 'jumpToRobHoly', 0), ('探索秘境', 4, (5, 10, 20), 'jumpToExplore', 0),
          ('公會特訓', 5, (1, 2, 3), 'jumpToGuildGve', 0), ('爬無盡塔', 6, (3, 6, 10), 'fun_940', 0), ('點石成金', 7, (1, 3, 5), 'jumpToPointGold', 0)]


def wishes():
    """Days whose task has no screen yet ask for energy, the arena and gold in turn."""
    always = itertools.cycle((WISHES[0], WISHES[1], WISHES[6]))
    for day in range(1, 32):
        asked = WISHES[6] if day == 31 else WISHES[(day - 1) % 6]
        line, kind, targets, where, extra = asked if picture(asked[3]) in DOORS else next(always)
        name = 91100140 if day == 1 else 91100146 if day == 31 else 25000000 + kind
        for n, target in enumerate(targets):
            yield (day - 1) * 3 + n + 1, day, say(name, line), kind, target, [None] * 3, 50 * (n + 1), 100 * (n + 1), where, extra


def build():
    table('gacha_info', 'entry cost_type cost_num ten_num rep_type rep_num extra_drop_id free_cd_time first_drop',
          [(1000, 451, 1, 10, 0, 0, 413500, 86400, 2330070), (2000, 3, 280, 2680, 452, 1, 0, 86400, 413000), (3000, 3, 498, 4880, 0, 0, 0, 172800, 0), (4000, 3, 80, 680, 410, 1, 0, 86400, 0)])
    table('gacha_group', 'entry gacha_group drop_id refer weight', groups())
    table('gacha_order', 'entry class order weight special', [(k + 1,) + r for k, r in enumerate(orders())])
    pools()
    table('timed_hero_info', 'id typ hero_entry_category hero_entry single_drop mult_drop least_drop min_times rate try_stage entry_category entry', timed())
    table('global_timed_hero_info', 'hero_entry single_drop mult_drop least_drop min_times rate try_stage entry',
          [(4101, 3000008, 3000008, 3000009, 100, 0.0, 208, 4101), (4011, 3000023, 3000023, 3000024, 100, 0.0, 210, 4011)])
    table('mystery_info', 'entry class hero_entry drop_id', mystery())
    table('dipper_level_info', 'entry level exp times pic_id scale scale_up', [(k + 1, k + 1, exp, times, 1, scale, up) for k, (exp, times, scale, up) in enumerate(LEVELS)])
    table('dipper_chest_info', 'entry month player_level_min player_level_max level prize_num prize exp icon', [r for month in (0, 1) for r in chests(month)])
    table('dipper_prize_pool_info', 'entry month player_level_min player_level_max level topic prizes', [r for month in (0, 1) for r in pool(month)])
    table('dipper_accelerate_info', 'entry sign_in_days accelerate', [(d + 1, d, min(10, -(-d // 3)) / 10) for d in range(32)])
    table('dipper_task_info', 'entry day name typ progress arg exp price where extra', wishes())
    table('dipper_dialogue_info', 'entry text', [(1, 91100132), (2, 91100133)])
