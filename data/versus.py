"""Arena, ladder, championship, mines, escorts, artifact raids."""
from attributes import *
from rows import *

# Whoever reaches one of these ranks gets a prize
ARENA = [1, 3, 6, 10, 20, 30, 40, 50, 70, 100, 200, 300, 400, 500, 600, 800, 1000, 1500, 2000, 3000, 4000, 5000, 6000,
         7000, 8000, 9000, 10000, 12000, 15000]
# Rank, lowest and highest player level there
ARENA_LEVELS = [(1, 39, 39), (5, 38, 39), (10, 37, 38), (20, 36, 37), (50, 35, 36), (100, 33, 34), (250, 31, 32),
                (500, 29, 30), (1000, 27, 28), (2000, 24, 26), (3000, 21, 23), (5000, 18, 20), (7500, 14, 17),
                (10000, 11, 13)]
LADDER = [a + b for a in ('木階', '石階', '銅階', '銀階', '金階') for b in ('・三', '・二', '・一')] + ['星階', '晨階']


def grade_after_season(grade):
    """The grade of the ladder in which the next season begins."""
    return next(back for last, back in ((6, 1), (9, 3), (12, 6), (15, 9), (16, 10), (17, 11)) if grade <= last)


SHARES = [ATTACK_SHARE, DEFENCE_SHARE, HEALTH_SHARE, 0, 0]
MASTERS = [
    # class, how many pieces count, thresholds, attributes
    (0, 4, [10 * k for k in range(1, 25)], [ATTACK, DEFENCE, HEALTH, 0, 0]),
    (1, 4, [20, 21, 30, 31, 32, 33, 40, 41, 42, 43, 44, 50, 51, 52, 53, 54], SHARES),
    (2, 2, [5 * k for k in range(1, 21)], [ATTACK, HEALTH, 0, 0, 0]),
    (3, 2, [2 * k for k in range(1, 11)], [ATTACK, DEFENCE, HEALTH, DEFENCE_SHARE, 0]),
    (4, 12, [2, 3, 4, 5, 6], [ATTACK, DEFENCE, HEALTH, 0, 0]),         # runes: three values
]


def equipment_masteries():
    for kind, pieces, thresholds, classes in MASTERS:
        for k, threshold in enumerate(thresholds):
            n = k + 1
            values = {0: [100 + 1900 * (k / 11) ** 1.15, 20 + 600 * (k / 11) ** 1.15, 350 + 4200 * (k / 11) ** 1.15],
                      1: [60 * n, 60 * n, 60 * n],
                      2: [60 * n, 300 * n],
                      3: [196 * n, 98 * n, 980 * n, 200 * n],
                      4: [60 * n, 30 * n, 300 * n]}[kind]
            yield Row(class_=kind, index=n, progress=pieces, arg=[threshold, 0], attr_class=classes,
                      attr_value=[round(v / 10) * 10 if kind == 0 else v for v in values] + [0] * (5 - len(values)))


SPOTS = {1: '月礦坑', 2: '日礦坑', 11: '珠粉洞', 12: '星礦洞', 13: '深月坑', 14: '深日坑'}
LAST_ROOM = 350                 # the last in the list, with the strongest guards
PEARLS, MOON, SUN = 214001, 211001, 211002


def ore_of(room, spot):
    """(item, amount) that a mine yields, besides star ore."""
    if (room, spot) == (LAST_ROOM, 14):
        return SUN, 1
    if room < 354 and spot in (4, 5, 14):
        return MOON, 1 + (spot > 10)            # sun ore isn't needed before level 58
    special = {11: (39, 1), 12: (PEARLS, 4), 13: (MOON, 3), 14: (SUN, 1)}
    return special.get(spot) or (SUN if spot > 3 else MOON, 1)


def minerals():
    """Each room has five plain and four special mines. Later rooms have stronger guards."""
    for r, room in enumerate([351, 352, 353, 354, 355, 356, LAST_ROOM]):
        for spot in (1, 2, 3, 4, 5, 11, 12, 13, 14):
            special, is_last = spot > 10, (room, spot) == (LAST_ROOM, 14)
            group = (9600060 + 10 * (spot - 11) if special else 9600010 + 10 * (spot - 1)) + 90 * r
            # The last guards have a group of their own, whose number would be that of mine 2
            if room == LAST_ROOM and spot in (2, 14):
                group = 9600560 if is_last else 9600630
            thing, amount = ore_of(room, spot)
            most = '20,%d,%d' % (thing, amount)
            yields = most if thing == PEARLS or is_last else most + ';20,%d,1' % PEARLS
            title = SPOTS[spot if spot in (11, 12) else 13 + (thing == SUN) if special else 1 + (thing == SUN)]
            name = 9504317 if is_last else {1: 9504298, 11: 9504299}.get(spot) if r == 0 else None
            prize = 9600080 if is_last else 9600060 if special else 9600010
            yield Row(entry=room * 100 + spot, kind=1 + special, protect_second=500 if special else 300,
                      defence_group=group, need_energy=10 if special else 5, fight_award=prize, mineral_award=yields,
                      mineral_score=1 + special, name=set_text(name or 23000000 + r * 100 + spot, title), itemid=most)


RELIC = {1: '奪寶%d次', 2: '攔下%d次來搶的人', 3: '找到%d塊碎片', 4: '合成%d件神器'}


def relics():
    """Tasks with 500 steps each, so that nobody runs out of them."""
    yield Row(id=502, name=1020051, entry=1, idx=1, progress=10, drop=311001)
    for k in range(500):
        yield Row(id=k + 1, name=1000011 + 10 * k, entry=1, idx=k + 2, progress=50 if k == 0 else 100 * k,
                  drop=311001 + min(k + 1, 12))
    for kind, unit in ((2, 5), (3, 3), (4, 1)):
        progress = 0
        for step in range(1, 501):
            progress += unit * min(step, 20)
            yield Row(id=10000 * (kind - 1) + step, name=24000000 + kind * 1000 + step, entry=kind, idx=step,
                      progress=progress, drop=310001 + kind * 1000 + min(step, 7) - 1)
    yield Row(id=30501, name=1020041, entry=4, idx=501, progress=2000, drop=314007)


def build():
    first = [1500, 1000, 800, 600, 500, 400, 350, 300, 250, 200]
    table('arena_rank_award',
          [Row(entry=k + 1, rank=rank,
               drop_id=drop(300010 + 10 * k, ('3鑽石', first[k] if k < len(first) else max(20, 290 - 10 * k)),
                            ('10競技幣', max(100, 2000 - 70 * k)), ('1金幣', max(10000, 300000 - 10000 * k))))
           for k, rank in enumerate(ARENA)])
    table('arena_rank_level', [Row(rank=rank, min_level=low, max_level=high) for rank, low, high in ARENA_LEVELS])
    table('championship_score_level',
          [Row(entry=k, name=str(set_text(rank.text, rank.name)), score=rank.score, level=k, amount=rank.coins,
               amount_limit=rank.coins * 40) for k, rank in enumerate(read_list('peak_ranks'), 1)])
    grades = []
    for g, name in enumerate(LADDER, 1):
        set_text(22001 + 10 * g, name)
        set_text(22002 + 10 * g, '第%d段' % g)
        back = grade_after_season(g)
        drop(491000 + 10 * g, ('3鑽石', 5 + g), ('1金幣', 10000 * g))
        drop(492000 + 10 * g, ('3鑽石', 30 + 20 * g), ('451招呼券', 1 + g // 3), ('452邀請函', g // 8 + 1))
        grades.append(Row(entry=g, name=22001 + 10 * g, rank=22002 + 10 * g, icon=(g + 2) // 3 if g < 16 else g - 10,
                          award_entry=1, score=200 * (g - 1), daily_award=491000 + 10 * g, grade_award=492000 + 10 * g,
                          need_rank=100 if g == 17 else 0, next_grade=back, next_score=200 * (back - 1)))
    table('realtime_info', grades)
    drop(490010, '3鑽石×10, 1金幣×20000, 102小藥水×3')
    table('realtime_win_award', [Row(entry=k, award_entry=1, idx=k, drop=490010) for k in range(1, 6)])
    table('master_info', equipment_masteries())
    table('mine_info', [Row(entry=mine.room, kind=mine.kind, score_pve_success=mine.won, score_pve_fail=mine.lost,
                            score_pvp_success=mine.taken, score_pvp_fail=mine.failed, pvp_force_need='20,3,50')
                        for mine in read_list('mine_rooms')])
    table('mineral_info', minerals())
    drop(9600010, '1金幣×20000, 214001星礦×2')
    drop(9600060, '1金幣×50000, 214001星礦×5, 39塵珠粉×10')
    drop(9600080, '1金幣×80000, 214001星礦×8, 211002日礦×3')
    table('mining_ladder',
          [Row(entry=k + 1, rank_min=a, rank_max=b, award='20,214001,%d' % n)
           for k, (a, b, n) in enumerate([(1, 1, 2400), (2, 3, 1500), (4, 5, 900), (6, 10, 450), (11, 100, 150)])])
    table('transport_goods_info', read_list('transport_goods_info'))
    table('transport_goods_level_num',
          [Row(level=k + 1, value=[v, 0], score=v, exp=exp)
           for k, (v, exp) in enumerate([(30, 0), (32, 200), (33, 400), (34, 700), (36, 1000), (38, 1400), (40, 1800),
                                         (41, 2300), (43, 2800), (45, 3400)])])
    steps = list(relics())
    for step in steps:
        set_text(step.name, RELIC[step.entry] % step.progress)
    for prize in {step.drop for step in steps}:
        n = prize % 100
        drop(prize, ('9999精煉石', n), ('3鑽石', 10 + 5 * n), ('1金幣', 10000 * n))
    # for each search for a piece
    random_drop(442001, (1.0, [(70, '1金幣', 5000), (20, '9999精煉石', 1), (10, '103中藥水', 1)]))
    table('relic_task_info', steps)
    table('generalteam_info',
          [Row(entry=1, des='五人聯戰', kind=1, functionID=1008, member_capacity=5, member_open=5, auto_ready=5,
               auto_start=15, talk=1, open_time='[10,22]')])
