"""Prizes for signing in and for coming back."""
from rows import *

DAYS = [31, 29, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31]
# The boxes for a week's points: points, drop
HONOR = [[30, 1040000], [50, 1040010], [80, 1040020], [150, 1040120], [300, 1040130], [450, 1040140], [600, 1040150],
         [800, 1040160]]
# Diamonds that a shake costs, and that it brings at most
SHAKES = [(98, 198), (288, 488), (588, 888), (988, 1588), (2088, 2988), (3288, 4888), (5888, 8888), (9888, 15888),
          (16888, 22888)]
# For returning players by VIP levels: what percentage of their payments they get back, for each of `sums`
RETURN = [('0,1,2,3,4', (10, 12, 15)),
          ('5,6,7', (11, 13, 16)),
          ('8,9,10,11', (12, 14, 18)),
          ('12,13', (13, 15, 20)),
          ('14,15,16', (14, 16, 25))]


def padded(values, empty):
    return list(values) + [empty] * (6 - len(values))


def month():
    table('checkin_info', [Row(id=day, idx=day, refer_id=item, amount=amount, vip=row.vip, times=row.times)
                           for day, row in enumerate(read_list('checkin'), 1) for _, item, amount in bundle(row.thing)])
    drop(351010, '3鑽石×50, 451招呼券×3, 1金幣×50000')
    drop(351020, '3鑽石×100, 452邀請函×1, 1金幣×100000')
    table('checkin_total',
          [Row(times=t, drop_id=351010 if t <= 20 else 351020) for t in [5, 10, 15, 20] + list(range(30, 801, 10))])
    rows = []
    for month, days in enumerate(DAYS, 1):
        for day in range(1, days + 1):
            # The leap day has the last id, so that all other days keep theirs
            entry = 366 if (month, day) == (2, 29) else sum(DAYS[:month - 1]) + day - (month > 2)
            rows.append(Row(entry=entry, month=month, day=day,
                            drop_id=drop(201000 + 10 * day, ('3鑽石', 20 + 2 * day), ('20進階石', 50 + 5 * day),
                                         '1金幣×30000', *(['452邀請函×1'] if day % 5 == 0 else []))))
    table('recharge_checkin_info', rows)


def honor():
    table('login_accumulate', [Row(entry=day, progress=day, drops=drop(1329900 + 100 * day, gift.prizes))
                               for day, gift in enumerate(read_list('login_gifts'), 1)])
    # daily_desc has the gifts for buying certain products: (product, points, gift, how often a day)
    table('honor_signin_info',
          [Row(id=k + 1, level=level, daily_desc='[[2,30,10000,1],[4,98,10001,1],[5,168,10002,1]]',
               weekly_desc=as_json(HONOR)) for k, level in enumerate((30, 100))])
    for k, (points, d) in enumerate(HONOR):
        drop(d, ('28龍幣', 40 + 40 * k), ('3鑽石', 30 + 30 * k), ('20進階石', 50 * (k + 1)))
    firsts = 1040030, 1040060, 1040090
    choices = [[[first, 10]] for first in firsts]           # (drop, weight) pairs from which a gift is drawn
    choices += [[[first + 10 * n, 10] for n in range(3)] for first in firsts]
    for k in range(9):
        drop(1040030 + 10 * k, ('28龍幣', 20 + 15 * k), ('1金幣', 50000 * (k + 1)))
    table('honor_signin_drop', [Row(id=10000 + k, drop_str=' ' + as_json(drops)) for k, drops in enumerate(choices)])


def regain():
    for entry, row in enumerate(read_list('regain'), 1):
        things, first, more = [], [], []
        for prize in row.prizes.split(', '):
            name, amount = prize.split('×')
            base, _, rise = amount.partition('+')
            things.append(as_json(thing(name)))
            first.append(int(base))
            more.append(float(rise or 0))
        yield Row(entry=entry, name=set_text(6001999 + entry, row.name), relate_function=row.function, min_mum=1,
                  item=padded(things, '0'), amount=padded(first, 0), start_level=row.level, amount_add=padded(more, 0),
                  cost_money=row.gold, cost_diamond=row.gold / 1000)


def diamonds(amount):
    return as_json([[ITEM, 3, amount]])


def shakes():
    for k, (cost, most) in enumerate(SHAKES):
        low = cost + (most - cost) // 10
        middle, rest = (low + most) // 2, most - cost
        amounts = {low: 40, middle - rest // 8: 30, middle: 20, most - rest // 6: 8, most: 2}
        random_drop(420100 + 100 * k, (1.0, [(weight, '3鑽石', amount) for amount, weight in amounts.items()]))
    table('shake_diamond_info',
          [Row(id=k + 1, times=k + 1, diamond=cost, drop_id=420100 + 100 * k, drop_limit=most)
           for k, (cost, most) in enumerate(SHAKES)])


def build():
    month()
    honor()
    table('resource_getback_info', regain())
    shakes()
    sums = ['1,999', '1000,4999', '5000,9999999']
    table('old_player_back_return_percent',
          [Row(id=3 * a + b + 1, vip=vip, sum=sums[b], ratio=ratio) for a, (vip, ratios) in enumerate(RETURN)
           for b, ratio in enumerate(ratios)])
    # How many bets a player can make, what each costs, what a right guess brings and what a wrong one
    bets = [(4, 20, 25, 10), (3, 30, 40, 15), (2, 40, 50, 20), (1, 50, 65, 25), (1, 60, 80, 30)]
    table('match_bet_info',
          [Row(entry=k, times=times, cost=diamonds(cost), win_gain=diamonds(win), fail_gain=diamonds(fail))
           for k, (times, cost, win, fail) in enumerate(bets, 1)])
