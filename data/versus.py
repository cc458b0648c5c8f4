"""Playing against others and out in the fields: ranks, grades, masters, mines, escorts, relics."""
from rows import *

ARENA = [1, 3, 6, 10, 20, 30, 40, 50, 70, 100, 200, 300, 400, 500, 600, 800, 1000, 1500, 2000, 3000, 4000, 5000, 6000, 7000, 8000, 9000, 10000, 12000, 15000]
ARENA_LEVELS = [(1, 39, 39), (5, 38, 39), (10, 37, 38), (20, 36, 37), (50, 35, 36), (100, 33, 34), (250, 31, 32), (500, 29, 30), (1000, 27, 28), (2000, 24, 26), (3000, 21, 23), (5000, 18, 20), (7500, 14, 17), (10000, 11, 13)]
PEAK = [('9400001', '山腳', 1000, 750), ('9400002', '竹林', 1050, 900), ('9400003', '半山亭', 1250, 1100), ('9400004', '雲下', 1600, 1300), ('9400005', '雲中', 2000, 1500), ('9400006', '雲上', 2500, 1800),
        ('9400010', '鷹巢', 3000, 2200), ('9400011', '星階', 4000, 2600), ('9400012', '晨燈頂', 5000, 3000)]
LADDER = [a + b for a in ('木階', '石階', '銅階', '銀階', '金階') for b in ('・三', '・二', '・一')] + ['星階', '晨階']
BACK = lambda g: 1 if g <= 6 else 3 if g <= 9 else 6 if g <= 12 else 9 if g <= 15 else 10 if g == 16 else 11

MASTERS = [
    # class, pieces that count, thresholds, attribute classes, first values, growth from one to the next
    (0, 4, [10 * k for k in range(1, 25)], [2001, 3001, 1001, 0, 0]),
    (1, 4, [20, 21, 30, 31, 32, 33, 40, 41, 42, 43, 44, 50, 51, 52, 53, 54], [2002, 3002, 1002, 0, 0]),
    (2, 2, [5 * k for k in range(1, 21)], [2001, 1001, 0, 0, 0]),
    (3, 2, [2 * k for k in range(1, 11)], [2001, 3001, 1001, 3002, 0]),
    (4, 12, [2, 3, 4, 5, 6], [2001, 3001, 1001, 0, 0]),         # runes: so many attributes of so many stars
]


def masters():
    for kind, pieces, thresholds, classes in MASTERS:
        for k, threshold in enumerate(thresholds):
            n = k + 1
            # The first and the twelfth step of kind 0 are fixed, and so is the last of kind 3.
            values = {0: [100 + 1900 * (k / 11) ** 1.15, 20 + 600 * (k / 11) ** 1.15, 350 + 4200 * (k / 11) ** 1.15], 1: [60 * n, 60 * n, 60 * n], 2: [60 * n, 300 * n],
                      3: [196 * n, 98 * n, 980 * n, 200 * n], 4: [60 * n, 30 * n, 300 * n]}[kind]
            yield kind, n, pieces, [float(threshold), 0.0], classes, [float(round(v / 10) * 10 if kind == 0 else v) for v in values] + [0.0] * (5 - len(values))


ROOMS = [(350, 2, 10, 2, 15, 3), (351, 1, 10, 2, 15, 3), (352, 2, 11, 2, 16, 3), (353, 1, 12, 2, 17, 3), (354, 2, 13, 2, 18, 3), (355, 1, 14, 3, 19, 4), (356, 2, 15, 3, 20, 4)]
SPOTS = {1: '月礦坑', 2: '日礦坑', 11: '珠粉洞', 12: '星礦洞', 13: '深月坑', 14: '深日坑'}
GUARDS = {}                     # defending group -> (room, special): who makes monsters finds here what the mines ask for


LAST_ROOM = 350                 # of the list, with the strongest guards
PEARLS, MOON, SUN = 214001, 211001, 211002


def found_in(room, spot):
    """What a mine brings above all, and how much of it."""
    if (room, spot) == (LAST_ROOM, 14):
        return SUN, 1
    if room < 354 and spot in (4, 5, 14):
        return MOON, 1 + (spot > 10)            # nobody needs the other ore before level 58
    special = {11: (39, 1), 12: (PEARLS, 4), 13: (MOON, 3), 14: (SUN, 1)}
    return special.get(spot) or (SUN if spot > 3 else MOON, 1)


def minerals():
    """Richer rooms stand further back. Each has five plain mines and four special ones."""
    for r, room in enumerate([351, 352, 353, 354, 355, 356, LAST_ROOM]):
        for spot in (1, 2, 3, 4, 5, 11, 12, 13, 14):
            special, is_last = spot > 10, (room, spot) == (LAST_ROOM, 14)
            group = (9600060 + 10 * (spot - 11) if special else 9600010 + 10 * (spot - 1)) + 90 * r
            if room == LAST_ROOM and spot in (2, 14):       # the last guards have a number of their own, which would be the second spot's
                group = 9600560 if is_last else 9600630
            GUARDS[group] = (r, special)
            thing, amount = found_in(room, spot)
            most = '20,%d,%d' % (thing, amount)
            yields = most if thing == PEARLS or is_last else most + ';20,%d,1' % PEARLS
            title = SPOTS[spot if spot in (11, 12) else 13 + (thing == SUN) if special else 1 + (thing == SUN)]
            name = 9504317 if is_last else {1: 9504298, 11: 9504299}.get(spot) if r == 0 else None
            award = 9600080 if is_last else 9600060 if special else 9600010
            yield (room * 100 + spot, 1 + special, 500 if special else 300, group, 10 if special else 5, award, yields, 1 + special, say(name or 23000000 + r * 100 + spot, title), most)


RELIC = {1: '奪寶%d次', 2: '攔下%d次來搶的人', 3: '湊齊%d塊碎片', 4: '合成%d件神器'}


def relics():
    yield 502, 1020051, 1, 1, 10, 311001
    for k in range(32):
        yield k + 1, 1000011 + 10 * k, 1, k + 2, 50 if k == 0 else 100 * k, 311001 + (k + 1 if k < 12 else 10 + k % 3)
    number = 10001
    for kind, unit in ((2, 5), (3, 3), (4, 1)):
        for step in range(1, 21):
            yield number, 24000000 + kind * 1000 + step, kind, step, unit * step * (step + 1) // 2, 310001 + kind * 1000 + min(step, 7) - 1
            number += 1
    yield 30501, 1020041, 4, 501, 2000, 314007


def build():
    table('arena_rank_award', 'entry rank drop_id',
          [(k + 1, rank, drop(300010 + 10 * k, (3, [1500, 1000, 800, 600, 500, 400, 350, 300, 250, 200][k] if k < 10 else max(20, 190 - 10 * (k - 10))), (10, max(100, 2000 - 70 * k)), (1, max(10000, 300000 - 10000 * k))))
           for k, rank in enumerate(ARENA)])
    table('arena_rank_level', 'rank min_level max_level', ARENA_LEVELS)
    table('championship_score_level', 'entry name score level amount amount_limit', [(k + 1, str(say(int(i), name)), score, k + 1, amount, amount * 40) for k, (i, name, score, amount) in enumerate(PEAK)])
    grades = []
    for g, name in enumerate(LADDER, 1):
        say(22001 + 10 * g, name)
        say(22002 + 10 * g, '第%d段' % g)
        back = BACK(g)
        drop(491000 + 10 * g, (3, 5 + g), (1, 10000 * g))
        drop(492000 + 10 * g, (3, 30 + 20 * g), (451, 1 + g // 3), (452, g // 8 + 1))
        grades.append((g, 22001 + 10 * g, 22002 + 10 * g, (g + 2) // 3 if g < 16 else g - 10, 1, 200 * (g - 1), 491000 + 10 * g, 492000 + 10 * g, 100 if g == 17 else 0, back, 200 * (back - 1)))
    table('realtime_info', 'entry name rank icon award_entry score daily_award grade_award need_rank next_grade next_score', grades)
    drop(490010, (3, 10), (1, 20000), (102, 3))
    table('realtime_win_award', 'entry award_entry idx drop', [(k, 1, k, 490010) for k in range(1, 6)])
    table('master_info', 'class index progress arg attr_class attr_value', masters())
    table('mine_info', 'entry kind score_pve_success score_pve_fail score_pvp_success score_pvp_fail pvp_force_need', [r + ('20,3,50',) for r in ROOMS])
    table('mineral_info', 'entry kind protect_second defence_group need_energy fight_award mineral_award mineral_score name itemid', minerals())
    drop(9600010, (1, 20000), (214001, 2))
    drop(9600060, (1, 50000), (214001, 5), (39, 10))
    drop(9600080, (1, 80000), (214001, 8), (211002, 3))
    table('mining_ladder', 'entry rank_min rank_max award', [(k + 1, a, b, '20,214001,%d' % n) for k, (a, b, n) in enumerate([(1, 1, 2400), (2, 3, 1500), (4, 5, 900), (6, 10, 450), (11, 100, 150)])])
    table('transport_goods_info', 'entry name catalog quality item number rob_rate duration onekey_cost exp refresh_rate',
          [(1, 20101, 0, 1, 450, 1, .15, 600, 25, 40, 35), (2, 20102, 0, 2, 450, 2, .15, 600, 50, 60, 50), (3, 20103, 0, 3, 450, 4, .15, 1200, 100, 80, 12), (4, 20104, 0, 4, 450, 8, .15, 1800, 200, 100, 3)])
    table('transport_goods_level_num', 'level value score exp',
          [(k + 1, [v, 0], v, exp) for k, (v, exp) in enumerate([(30, 0), (32, 200), (33, 400), (34, 700), (36, 1000), (38, 1400), (40, 1800), (41, 2300), (43, 2800), (45, 3400)])])
    steps = sorted(relics())
    last = steps.pop()
    steps = [r for r in steps if r[0] == 502] + [r for r in steps if r[0] != 502] + [last]
    for number, name, kind, step, times, prize in steps:
        say(name, RELIC[kind] % times)
    for prize in {r[5] for r in steps}:
        n = prize % 100
        drop(prize, (9999, n), (3, 10 + 5 * n), (1, 10000 * n))
    lots(442001, (1.0, [(70, 1, 5000), (20, 9999, 1), (10, 103, 1)]))       # comes with each try for a piece
    table('relic_task_info', 'id name entry idx progress drop', steps)
    table('generalteam_info', 'entry des kind functionID member_capacity member_open auto_ready auto_start talk demise rules open_time', [(1, '五人聯戰', 1, 1008, 5, 5, 5, 15, 1, 0, '', '[10,22]')])
