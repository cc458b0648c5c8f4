"""Coming back every day, and the gifts that wait for it."""
from rows import *

MONTH = [(25, 2, 1, 2), (1, 100000, 0, 1), (451, 2, 2, 2), (3, 100, 0, 1), (102, 20, 0, 1), (20, 100, 3, 2), (104, 5, 0, 1), (18, 300, 4, 2), (2, 60, 0, 1), (452, 1, 5, 2), (10390, 20, 0, 1), (1, 200000, 0, 1),
         (411, 5, 2, 2), (3, 100, 0, 1), (3061, 5, 6, 2), (102, 30, 0, 1), (20, 150, 0, 1), (25, 2, 1, 2), (1, 300000, 0, 1), (452, 1, 7, 2), (10490, 15, 0, 1), (104, 8, 0, 1), (700, 10, 3, 2), (3, 150, 0, 1),
         (18, 400, 4, 2), (2, 120, 0, 1), (412, 1, 8, 2), (1, 400000, 0, 1), (9999, 10, 0, 1), (452, 2, 9, 2), (3, 200, 0, 1)]
DAYS = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31]
HONOR = [[30, 1040000], [50, 1040010], [80, 1040020], [150, 1040120], [300, 1040130], [450, 1040140], [600, 1040150], [800, 1040160]]
REGAIN = [
    # title, function, from level, gold for one, (category, item), amount, more for each level
    ('體力', 0, 10, 1000, [(20, 2, 1, 0)]), ('活力', 0, 25, 1000, [(20, 7, 1, 0)]), ('旅途', 0, 25, 5000, [(20, 1, 20000, 500)]), ('競技場', 0, 25, 10000, [(20, 10, 40, 1)]), ('試煉', 0, 25, 20000, [(20, 1, 50000, 1500), (20, 102, 5, .2)]),
    ('每日資源', 0, 25, 20000, [(20, 20, 30, 1)]), ('秘境', 0, 25, 10000, [(20, 39, 40, 1)]), ('千燈塔', 0, 25, 30000, [(20, 11, 60, 2), (20, 9999, 1, .05)]), ('護送', 0, 26, 20000, [(20, 450, 3, .05)]), ('懸賞', 0, 29, 20000, [(20, 21, 50, 1)]),
    ('無盡塔', 940, 30, 50000, [(60, 23990, 1, 0), (20, 200131, 3, .1)]), ('奪寶', 0, 32, 20000, [(60, 23990, 2, 0)]), ('冷灶地城', 0, 33, 50000, [(20, 212001, 10, .2)]), ('公會特訓', 0, 40, 30000, [(20, 31, 15, .3)]), ('觀星', 0, 56, 100000, [(20, 200131, 6, .2)]),
]
SHAKES = [(98, 198), (288, 488), (588, 888), (988, 1588), (2088, 2988), (3288, 4888), (5888, 8888), (9888, 15888), (16888, 22888)]
RETURN = [('0,1,2,3,4', (10, 12, 15)), ('5,6,7', (11, 13, 16)), ('8,9,10,11', (12, 14, 18)), ('12,13', (13, 15, 20)), ('14,15,16', (14, 16, 25))]


def six(values, empty):
    return list(values) + [empty] * (6 - len(values))


def month():
    table('checkin_info', 'id month idx refer_id amount vip times', [(k + 1, 0, k + 1, item, amount, vip, times) for k, (item, amount, vip, times) in enumerate(MONTH)])
    drop(351010, (3, 50), (451, 3), (1, 50000))
    drop(351020, (3, 100), (452, 1), (1, 100000))
    table('checkin_total', 'times drop_id', [(t, 351010 if t <= 20 else 351020) for t in [5, 10, 15, 20] + list(range(30, 801, 10))])
    rows = []
    for month, days in enumerate(DAYS, 1):
        for day in range(1, days + 1):
            # the leap day comes last among the numbers, so that every other day keeps its own
            entry = 366 if (month, day) == (2, 29) else sum(DAYS[:month - 1]) + day - (month > 2)
            rows.append((entry, month, day, drop(201000 + 10 * day, (3, 20 + 2 * day), (20, 50 + 5 * day), (1, 30000), *([(452, 1)] if day % 5 == 0 else []))))
    table('recharge_checkin_info', 'entry month day drop_id', rows)


def honor():
    gifts = [[(451, 5), (1, 50000)], [(3021, 10), (102, 20)], [(452, 1), (3, 100)], [(10200, 20), (20, 100)], [(104, 10), (1, 200000)], [(3, 200), (451, 10)], [(HERO, 3021, 1), (3, 300), (26, 50)]]
    table('login_accumulate', 'entry progress drops', [(k + 1, k + 1, drop(1330000 + 100 * k, *g)) for k, g in enumerate(gifts)])
    table('honor_signin_info', 'id level daily_desc weekly_desc', [(k + 1, level, '[[2,30,10000,1],[4,98,10001,1],[5,168,10002,1]]', array(HONOR)) for k, level in enumerate((30, 100))])
    for k, (points, d) in enumerate(HONOR):
        drop(d, (28, 40 + 40 * k), (3, 30 + 30 * k), (20, 50 * (k + 1)))
    pairs = [[[1040030, 10]], [[1040060, 10]], [[1040090, 10]]] + [[[1040030 + 30 * k + n * 10, 10] for n in range(3)] for k in range(3)]
    for k in range(9):
        drop(1040030 + 10 * k, (28, 20 + 15 * k), (1, 50000 * (k + 1)))
    table('honor_signin_drop', 'id drop_str', [(10000 + k, ' ' + array(p)) for k, p in enumerate(pairs)])


def regain():
    table('resource_getback_info', 'entry name relate_function min_mum item amount start_level amount_add cost_money cost_diamond',
          [(k + 1, say(6002000 + k, name), function, 1, six([array([c, e]) for c, e, _, _ in gifts], '0'), six([float(a) for _, _, a, _ in gifts], 0.0), level, six([float(m) for _, _, _, m in gifts], 0.0),
            float(gold), gold / 1000) for k, (name, function, level, gold, gifts) in enumerate(REGAIN)])


def shakes():
    for k, (cost, most) in enumerate(SHAKES):
        low = cost + (most - cost) // 10
        lots(420100 + 100 * k, (1.0, [(40, 3, low), (30, 3, (low + most) // 2 - (most - cost) // 8), (20, 3, (low + most) // 2), (8, 3, most - (most - cost) // 6), (2, 3, most)]))
    table('shake_diamond_info', 'id times diamond drop_id drop_limit', [(k + 1, k + 1, cost, 420100 + 100 * k, most) for k, (cost, most) in enumerate(SHAKES)])


def build():
    month()
    honor()
    regain()
    shakes()
    sums = ['1,999', '1000,4999', '5000,9999999']
    table('old_player_back_return_percent', 'id vip sum ratio', [(3 * a + b + 1, vip, sums[b], ratio) for a, (vip, ratios) in enumerate(RETURN) for b, ratio in enumerate(ratios)])
    bets = [(4, 20, 25, 10), (3, 30, 40, 15), (2, 40, 50, 20), (1, 50, 65, 25), (1, 60, 80, 30)]
    table('match_bet_info', 'entry times cost win_gain fail_gain', [(k + 1, times) + tuple('[[20,3,%d]]' % v for v in money) for k, (times, *money) in enumerate(bets)])
