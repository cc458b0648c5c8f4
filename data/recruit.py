"""Recruiting heroes, and the wish tree."""
import itertools

from people import HEROES, HERO_OF
from rows import *
from tasks import function_at

# Drops with a hero or his wicks, from which the groups below are drawn
COMMON = [410010, 410020, 410030, 410040, 410050, 410060, 410080, 410100, 410110, 410130, 410540, 410580, 410600,
          410640, 410120]
SIDE = [410510, 410520, 410530, 410550, 410570, 410610, 410620, 410630, 410650, 410660]
LATER = [410510, 410520, 410530, 410540, 410550, 410570, 410580, 410590, 410600, 410610, 410620, 410630, 410640, 410650,
         410660]
# The hero whom a drop contains
WHO = {410010: '柳弦', 410020: '緋燈', 410030: '騰霞', 410040: '開山', 410050: '海棠', 410060: '煙雨', 410070: '柴扉',
       410080: '青花', 410090: '斗翁', 410100: '霜華', 410110: '滴答', 410120: '織星', 410130: '烏啼', 410540: '曇香',
       410580: '咚咚', 410600: '竹馬', 410640: '翰林'}


def groups():
    """The drops that each way of recruiting draws from, with their weights."""
    wide = COMMON[:6] + [410070] + COMMON[6:7] + [410090] + COMMON[7:]
    heroes = {d: HERO_OF[name].id for d, name in WHO.items()}
    often, never = (410580, 410610, 410630, 410660), (410590, 410620, 410640, 410650)
    rows = [(1, d, heroes[d], 10) for d in COMMON]
    rows += [(2, d, 0, 100 if k < 5 else 150) for k, d in enumerate(SIDE)]
    rows += [(11, d, heroes[d], 0 if d in (410040, 410070, 410090) else 10) for d in wide]
    rows += [(12, d, 0, 150 if d in often else 0 if d in never else 100) for d in LATER]
    rows += [(3, 411000, 0, 10), (4, 412000, 0, 10), (41, 412100, 0, 10)]
    rows += [(g, 415100 + 100 * (g - 5), 0, 10) for g in range(5, 10)]
    rows += [(13, d, heroes[d], 0 if d == 410020 else 10) for d in (410020, 410030, 410130, 410100)]
    return [Row(entry=k, gacha_group=group, drop_id=lot, refer=hero, weight=weight)
            for k, (group, lot, hero, weight) in enumerate(rows, 1)]


def orders():
    """The draws of each way to recruit, in a cycle: (way, place, [group, weight] pairs, a sure prize: 1 or 2)"""
    yield 1, 1, '[[4,100]]', 0
    for n in range(1, 41):
        yield 2, n, {0: '[[1,100]]', 4: '[[3,50],[2,50]]'}.get(n % 10, '[[3,100]]'), int(n % 10 == 0)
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


# Heroes of limited recruitment: id, number of their drop after 3000000, stage in which players can try them
TIMED = [(3051, 1, 203), (3081, 3, 204), (3141, 5, 205), (3151, 6, 206), (3121, 7, 207), (4251, 10, 209),
         (3211, 16, 307), (3221, 17, 308)]


def timed_draws():
    for hero, prize, stage in TIMED:
        d = 3000000 + prize
        yield Row(id=hero, hero_entry_category=HERO, hero_entry=hero, single_drop=d, mult_drop=d, least_drop=d,
                  min_times=100, try_stage=stage, entry_category=ITEM, entry=hero)
    for k in range(10):
        crystal, d = 1003 + 1000 * (k % 5), 3000011 + k if k < 5 else 3000013 + k
        yield Row(id=1003 + 1000 * k, typ=1, hero_entry_category=CRYSTAL, hero_entry=crystal, single_drop=d,
                  mult_drop=d, least_drop=d, min_times=100, try_stage=302 + k % 5, entry_category=ITEM,
                  entry=210003 + 3 * (k % 5))


MYSTERY = [(1, ['九璃', '森嚴', '雲豆']),
           (2, ['糯米', '洪鐘', '柳弦', '騰霞', '烏啼', '海棠', '斗翁', '霜華', '滴答', '織星', '青花']),
           (3, ['緋燈', '開山', '咚咚', '煙雨', '柴扉', '汐音', '翰林', '曇香', '竹馬', '石墩']),
           (4, ['蒼嵐', '磐岳', '鐵伯', '當歸', '老湯', '牧笛', '蜜兒'])]


def hero_draw(number, hero, share):
    """Rarely the hero, often wicks of that hero, else other items. Those that are useless before a function opens don't
    fall until then: others take their place, so that the chances stay as players are told."""
    awakening = opening_levels()[N['FUNCTION_EQUIP_AWAKEN']]
    always = [(share, HERO, hero, 1), (180, hero, 5), (300, '20進階石', 150)]
    random_drop(number, (1.0, always + [(350, '104大藥水', 4), (170 - share, '451招呼券', 10)], 1, awakening - 1),
                (1.0, always + [(200, '104大藥水', 4), (150, '411覺醒石', 2), (100, '451招呼券', 10),
                                (70 - share, '25升品石', 1)], awakening, NO_LIMIT))


def set_probability_text(number, lot, rest, **named):
    """Writes the probabilities of a drop as a text: one line for each thing named, and one for the rest."""
    prizes = DROPS[lot][0][1]
    whole, left = sum(prize[3] for prize in prizes), 100
    lines = []
    for name, thing in named.items():
        share = sum(prize[3] for prize in prizes if prize[:2] == thing) / whole * 100
        lines.append('%s：%g%%' % (name, round(share, 1)))
        left -= share
    set_text(number, '\n'.join(lines + ['%s：%g%%' % (rest, round(left, 1))]))


def pools():
    for d, name in WHO.items():
        drop(d, (HERO, HERO_OF[name].id, 1))
    rest = [hero.id for hero in HEROES if hero.best == 3 and hero.name not in WHO.values()]
    for k, d in enumerate(x for x in dict.fromkeys(LATER + SIDE) if x not in WHO):
        drop(d, (rest[k % len(rest)], 10))
    small = [(60, '102小藥水', 5), (40, '103中藥水', 2), (50, '20進階石', 20), (40, '10200銅錠', 2),
             (30, '10390鐵砂', 2), (20, '451招呼券', 1)]
    easy = [(12, hero.id, 3) for hero in HEROES if hero.quality == 2]
    # Draws for diamonds always contain wicks
    wicks = [(10, hero.id, 10) for hero in HEROES if hero.quality == 2]
    wicks += [(10, hero.id, 6) for hero in HEROES if hero.quality == hero.best == 3]
    random_drop(411000, (1.0, wicks + [(60, '20進階石', 150), (50, '103中藥水', 10), (40, '451招呼券', 10)]))
    random_drop(412000, (1.0, small + easy))
    random_drop(412100, (1.0, small + easy))
    random_drop(415100, (1.0, [(20, '412覺醒晶', 1), (80, '411覺醒石', 5)]))
    random_drop(415200, (1.0, [(10, '412覺醒晶', 3)]))
    random_drop(415300, (1.0, [(10, 500000 + hero.id, 1) for hero in HEROES]))
    random_drop(415400, (1.0, [(50, '411覺醒石', 1), (50, '10390鐵砂', 3), (30, '20進階石', 20)]))
    random_drop(415500, (1.0, [(50, '1金幣', 20000), (40, '102小藥水', 5), (30, '10490銀砂', 1)]))
    drop(413500, '1金幣×5000')              # comes with each normal draw
    drop(2330070, 'hero 2091緋燈×1')        # the very first draw
    random_drop(413000, (1.0, [(10, HERO, HERO_OF[name].id, 1) for name in ('柳弦', '霜華', '斗翁', '騰霞')]))
    for hero, prize, stage in TIMED:
        hero_draw(3000000 + prize, hero, 12)
    for hero, prize in ((4101, 3000008), (4011, 3000023)):
        hero_draw(prize, hero, 10)
        drop(prize + 1, (HERO, hero, 1))
    for text, lot, hero in ((9504531, 3000000 + TIMED[0][1], TIMED[0][0]), (9504532, 3000008, 4101)):
        set_probability_text(text, lot, '藥水和其他材料', 主角本人=(HERO, hero), 主角燈芯=(ITEM, hero), 進階石=(ITEM, 20))
    for k in range(10):
        piece, crystal = 210003 + 3 * (k % 5), 1003 + 1000 * (k % 5)
        random_drop(3000011 + k if k < 5 else 3000013 + k,
                    (1.0,
                     [(8, CRYSTAL, crystal, 1), (220, piece, 3), (300, '213001龍鱗粉', 20), (250, '212001燈油', 10),
                      (222, piece - 1, 2)]))
    set_probability_text(90100501, 3000011, '龍晶的角', 龍晶本身=(CRYSTAL, 1003), 龍晶的心=(ITEM, 210003), 龍鱗粉=(ITEM, 213001),
                         燈油=(ITEM, 212001))


def mystery_heroes():
    entry = 0
    for tier, names in MYSTERY:
        for name in names:
            entry += 1 + (entry == 16)
            hero = HERO_OF[name].id
            yield Row(entry=entry, class_=tier, hero_entry=hero, drop_id=drop(414000 + entry, (HERO, hero, 1)))
    random_drop(414100, (1.0, [(50, '104大藥水', 3), (50, '20進階石', 100), (30, '25升品石', 1), (20, '412覺醒晶', 1)]))
    yield Row(entry=33, class_=5, drop_id=414100)


LEVELS = read_list('wish_tree')


def boxes(month):
    """The boxes of a level stand at equal distances. The last one contains more."""
    before = 0
    for k, level in enumerate(LEVELS):
        count, top, pad = level.boxes, level.exp, 5 - level.boxes
        usual = [[ITEM, 3, 30 + 10 * k], [ITEM, 1, 30000 * (k + 1)]]
        if k == 9:
            ends, best = [12550, 12950, 13450], [[ARTIFACT, 24990, 1]]
        else:
            ends = [before + (top - before) * (n + 1) // count // 10 * 10 for n in range(count - 1)] + [top]
            best = usual + ([[ITEM, 452, 1 + k // 5]] if k else [])
        prizes = [as_json(usual)] * (count - 1) + [as_json(best)]
        yield Row(entry=k + 1 + 30 * month, month=month, player_level_max=255, level=k + 1, prize_num=count,
                  prize=prizes + [''] * pad, exp=ends + [None] * pad,
                  icon=[1 + (n + 1 == count) * (2 if k >= 3 else 1) for n in range(count)] + [None] * pad)
        before = top


def pool(month):
    for k in range(10):
        a, b = 1 + round(k * 2 / 9), 3 + round(k * 5 / 9)
        c, d = 1 + round(k * 2 / 9), 2 + round(k * 2 / 9)
        low, high = rounded(30000 + 170000 * k / 9), rounded(50000 + 250000 * k / 9)
        yield Row(entry=k + 1 + 30 * month, month=month, player_level_max=255, level=k + 1, topic=91100172,
                  prizes=as_json([[20, 200048, a, b, 30], [20, 200044, c, d, 50], [20, 1, low, high, 20]]))


def wishes():
    """Days whose task has no screen ask for energy, the arena and gold in turn."""
    *all_days, last = read_list('wishes')
    always = itertools.cycle((all_days[0], all_days[1], last))
    for day in range(1, 32):
        wish = last if day == 31 else all_days[(day - 1) % 6]
        if function_at(wish.where) not in DOORS:
            wish = next(always)
        name = 91100140 if day == 1 else 91100146 if day == 31 else 25000000 + wish.kind
        for n, target in enumerate(wish.targets.split(' ')):
            yield Row(entry=(day - 1) * 3 + n + 1, day=day, name=set_text(name, wish.text), typ=wish.kind,
                      progress=int(target), arg=[None] * 3, exp=50 * (n + 1), price=100 * (n + 1), where=wish.where,
                      extra=wish.stage)


def build():
    table('gacha_info', read_list('gacha_info'))
    table('gacha_group', groups())
    table('gacha_order',
          [Row(entry=k, class_=kind, order=order, weight=weight, special=special)
           for k, (kind, order, weight, special) in enumerate(orders(), 1)])
    pools()
    table('timed_hero_info', timed_draws())
    table('global_timed_hero_info',
          [Row(hero_entry=4101, single_drop=3000008, mult_drop=3000008, least_drop=3000009, min_times=100,
               try_stage=208, entry=4101),
           Row(hero_entry=4011, single_drop=3000023, mult_drop=3000023, least_drop=3000024, min_times=100,
               try_stage=210, entry=4011)])
    table('mystery_info', mystery_heroes())
    table('dipper_level_info',
          [Row(entry=k, level=k, exp=level.exp, times=level.times, pic_id=1, scale=level.scale, scale_up=level.scale_up)
           for k, level in enumerate(LEVELS, 1)])
    table('dipper_chest_info', [r for month in (0, 1) for r in boxes(month)])
    table('dipper_prize_pool_info', [r for month in (0, 1) for r in pool(month)])
    table('dipper_accelerate_info',
          [Row(entry=d + 1, sign_in_days=d, accelerate=min(10, -(-d // 3)) / 10) for d in range(32)])
    table('dipper_task_info', wishes())
    table('dipper_dialogue_info', [Row(entry=1, text=91100132), Row(entry=2, text=91100133)])
