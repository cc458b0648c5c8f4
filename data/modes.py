"""Other modes of fights: dungeon, trials, towers, exploration, bounties, expeditions."""
import collections

from campaign import STRENGTH, average_factor, team
from items import STAR_ITEMS
from monsters import GROUPS, UNITS, id_of, group
from hero_power import curve
from power_spells import NO_HEAT
from rows import *

PEOPLE = ['賴皮', '滾桶豬', '瓜頭', '蹦菇', '樁公', '風車怪', '螺絲蝸', '鼓氣豚', '陶罐兵', '七寸', '長牙', '堆堆',
          '燭娘', '空甲', '饞箱']
LEADERS = ['鼴將軍', '呆頭鵝', '小燈妖', '賈不虧', '八爪帥', '撞山羊', '苔巨人', '棉婆婆', '晷王', '醋猿', '雪雁帥',
           '千燈婆', '肥老闆', '鱗衛', '半殼龍', '空甲', '燭娘', '倉鼠王', '信影', '赤焰']


def enemies(leader, turn, level, size=6):
    """The places of a leader with up to five others, who change with `turn`."""
    return team([leader, '燭娘'] if leader == '空甲' else [leader],
                [PEOPLE[(turn * 5 + n) % len(PEOPLE)] for n in range(5)], size, 0)


# --- the dungeon. Steps: 1 fight, 2 boss (both have enemies), 3 buff, 4 map, 5 box, 6 store
STEPS = [1, 5, 1, 4, 2, 3, 1, 6, 1, 5, 2, 3, 1, 4, 1, 6, 2, 5, 1, 3, 1, 4, 2, 5, 1, 3, 1, 6, 2, 5]
OFFERS = ('1,1:20,450:20,40:0:10|2,2:20,450:20,40:20:2.5|3,3:20,450:30,60:40:3.5|'
          '4,5:20,450:45,90:80:4.5|6,9:20,450:54,108:120:6|10,20:20,450:65,130:200:8')
RULES = ('1,1:0:200,1140000,1|2,2:20,3,20:200,1140000,1|3,3:20,3,40:200,1140001,1|'
         '4,5:20,3,80:200,1140002,1|6,9:20,3,120:200,1140003,1|10,20:20,3,200:200,1140004,1')
MAP = drop(1150000, '212001燈油×20, 212002陳年燈油×5, 3鑽石×200, 20進階石×300')      # for a complete map
DUNGEON_NAMES = ['冷掉的門', '打翻的柴堆', '灶神的椅子', '黑黑的煙囪', '吹不著的火', '半塊木炭', '漏風的牆', '洗不完的碗',
                 '最冷的灶', '借來的鍋', '結冰的湯', '長長的通風口', '打包的行李', '沒人要的爐子', '最後一根火柴']


def dungeon():
    fights = boxes = 0
    for step, kind in enumerate(STEPS, 1):
        name, prize = {3: 530016, 4: 530019, 5: 530017, 6: 530018}.get(kind), 0
        if kind < 3:
            name, prize = set_text(530001 + fights, DUNGEON_NAMES[fights]), 1120000 + 10 * fights
            fights += 1
        if kind == 5:
            prize = 1130000 + 10 * boxes
            boxes += 1
        yield Row(id=step, progress=step, catalog=kind, name=name, server_arg={4: str(MAP), 6: RULES}.get(kind, ''),
                  award_info=prize, range=OFFERS if kind == 6 else '')


def dungeon_fights():
    """Six groups for each player level and step. A step adds as much as a level, so groups are shared."""
    number = 0
    for place, step in enumerate(step for step, kind in enumerate(STEPS, 1) if kind < 3):
        for level in range(55, 101):
            number += 1
            rise = level - 55 + place
            groups = [group(24000100 + 100 * rise + 10 * n, 55 + rise * .93,
                            enemies(LEADERS[(rise + n) % 20], rise + n, 55), .75 + .05 * n) for n in range(6)]
            yield Row(entry=number, progress=step, level=level, groups=','.join(map(str, groups)))


# --- trials
TRIALS = {1: ([18, 30, 45, 60, 75, 85], '賈不虧', 100002, ['1'] * 6,
              '一袋銅板 一箱銀幣 一屋子金幣 一條街的帳 一座城的稅 連本帶利'),
          2: ([22, 34, 49, 64, 79, 89], '八爪帥', 110002, ['102'] * 3 + ['103'] * 3,
              '一鍋 兩鍋 三鍋 五鍋 七鍋 八鍋齊滾'),
          3: ([25, 37, 52, 67, 82, 92], '千燈婆', 130002, ['20'] * 6, '一盞燈 十盞燈 百盞燈 五百盞燈 九百盞燈 千燈'),
          4: ([27, 40, 55, 70, 85, 95], '赤焰', 120002, ['700'] * 6, '打噴嚏 流鼻水 發抖 暖手 生火 焚天')}


def trials():
    for kind, (levels, keeper, background, icons, names) in TRIALS.items():
        for d, (level, icon, name) in enumerate(zip(levels, icons, names.split()), 1):
            entry = 10000 + 10 * (kind - 1) + d
            if entry == 10001:
                group(entry, level, [None, keeper], .5, boss=keeper, spells=[NO_HEAT, 1102], power=5013443,
                      numbers=True)
            else:
                places = enemies(keeper, 3 * kind + d, level, 5 if d < 3 else 6)
                if entry == 10003:
                    places[4] = None
                if entry == 10011:
                    places[4] = places[4] or '蹦菇'
                # Who comes when a difficulty opens must be able to win it
                group(entry, level, places, STRENGTH(level) * .85, boss=keeper, numbers=True,
                      measured=(1, 1.2, 1.1, 1, .6, .5)[d - 1] * average_factor(level))
            yield Row(class_=kind, difficulty=d, name=set_text(27011 + 60 * (kind - 1) + 10 * (d - 1), name),
                      unlock_level=level, npc_group=entry, transform_ratio='0', grade_drop='[100,32%d%d10]' % (kind, d),
                      time=180, fight_bg=background, default_music='BGM_Battle_Raid', award_icon=icon)


# --- the endless tower
def tower_place(floor):
    """Floors are numbered by tens: 25 is the fifth of the third ten."""
    return (floor + 9) // 10, (floor - 1) % 10 + 1


def tower_drops(floor):
    """The drops for the first win on a floor, and for all later ones."""
    decade, place = tower_place(floor)
    first = 3000000 + 1000 * decade + 10 * place
    return first, first - 200000


def tower_floors():
    for floor in range(1, 1001):
        (decade, place), (first, later) = tower_place(floor), tower_drops(floor)
        level = 28 + 72 * min(1, floor / 700) ** .85
        tough, measured = STRENGTH(level) * (.75 + floor / 900), average_factor(level)
        leader = '赤焰' if floor == 1000 else LEADERS[floor // 10 % 19] if place == 10 else PEOPLE[floor % 15]
        group(9000000 + floor, round(level), enemies(leader, floor // 5, level), tough,
              boss=leader if place % 5 == 0 else None, measured=measured)
        if place == 10:
            group(9100000 + decade, round(level), enemies(leader, decade, level), tough * 1.1, boss=leader,
                  measured=measured)
        # The item that the floor is known for: diamonds, or parcels
        shown = 200002 if floor == 1000 else {5: 3, 10: 200001}.get(place, 0)
        yield Row(entry=floor, progress=floor, first_award=first, award_info=later,
                  npc_group=[None, 9000000 + floor, 9100000 + decade if place == 10 else 0], client_show_itemid=shown)


def name_guards():
    """Where a floor has no boss, the client shows another unit in front, and the group gets its name."""
    names = dict(zip(column('hero_info', 'entry'), column('hero_info', 'name')))
    heroes = {unit.entry: unit.hero_entry for unit in UNITS.values()}
    for floor in range(1, 1001):
        team = GROUPS[9000000 + floor]
        if floor % 5:
            guard = next(team.npc[(floor + n) % 6] for n in range(6) if team.npc[(floor + n) % 6])
            team.update(name=names[heroes[guard]])


def tower_drums():
    for floor in range(1, 1001):
        for option, (price, percent) in enumerate((('[[20,1,10000]]', 5), ('[[20,40,1]]', 10), ('[[20,3,50]]', 15)), 1):
            yield Row(id=(floor - 1) * 3 + option, stage_entry=floor, cost_item=price,
                      buff_list=as_json([[0, 10000001, percent], [6, 10000002, percent], [3, 10000003, percent]]))


# --- the temple, for developers only: the first 60 floors of the endless tower
def temple():
    for floor in range(1, 61):
        first, later = tower_drops(floor)
        yield Row(floor=floor, drops=later, first_drops=first, group=9000000 + floor,
                  description=48660 + floor % 3)


# --- the pagoda
PAGODA_NAMES = ['門口的燈', '樓梯的燈', '轉角的燈', '窗邊的燈', '走廊的燈', '廚房的燈', '書房的燈', '天井的燈', '鐘樓的燈',
                '閣樓的燈', '屋頂的燈', '雲裡的燈', '月下的燈', '最高的燈']
UNLOCKS = [10300, 10310, 10320, 10330, 10400, 10410, 10420, 10430, 10440, 10500, 10510, 10520, 10530, 10540]


def pagoda_chapters():
    for k in range(1, 15):
        fights = ','.join(str(370000 + 10 * k + n) for n in range(3))
        yield Row(entry=k, stage_ID=100 + k, name=set_text(38001 + 10 * k, PAGODA_NAMES[k - 1]), award=373000 + 10 * k,
                  fight_drop=fights, boss_drop=fights, free_box_drop=89199 + k, pay_box_drop=89099 + k,
                  frame_id=(k + 3) // 4, image_id=(130, 100, 110, 120)[k % 4], tower_id=(3000, 1000, 2000, 1000)[k % 4],
                  stars={1: 21, 2: 33}.get(k, 45), unlock_item=UNLOCKS[k - 1],
                  item_name=set_text(38002 + 10 * k, '爬完這裡，就買得到更好的錠'))


# By chapter, so that bosses are as strong as the power that is shown
BOSS_FACTORS = [.53, .41, .4, .42, .45, .52, .64, .71, .87, 1]


FIGHT, BUFF, BOX, BOSS = range(4)           # kinds of floors in the pagoda


def floor_kind(chapter, floor, count):
    if chapter == 1:
        return [FIGHT, BOX, FIGHT, BUFF, BOSS, BOX, FIGHT, BUFF, BOSS, BOX, FIGHT, BUFF, BOSS][floor - 1]
    if floor in ((9, 15, 21) if count == 21 else (9, 19, 29)):
        return BOSS
    return FIGHT if floor % 2 else BOX if floor % 4 == 2 else BUFF


def pagoda_floors():
    entry, usual = 0, curve((1, 11000), (381, 15500000))
    given = {1: [11000, 12400, 13800], 5: [23000, 25900, 28800], 382: [23974000, 26970800, 29967600]}
    keepers = {5: '饞箱', 9: '千燈婆', 13: '鼴將軍', 140: '空甲', 382: '千燈婆'}
    for chapter in range(1, 15):
        boss, count = 0, {1: 13, 2: 21}.get(chapter, 29)
        for floor in range(1, count + 1):
            entry += 1
            kind = floor_kind(chapter, floor, count)
            if kind in (BUFF, BOX):
                yield Row(entry=entry, floor=floor, chapter=chapter, catalog=kind)
                continue
            strength = usual(entry) * (1.55 if kind == BOSS else 1)
            powers = given.get(entry) or [rounded(strength * n) for n in (1, 1.125, 1.25)]
            if kind == BOSS:
                keeper = keepers.get(entry) or LEADERS[(entry + boss) % 20]
                level = 22 + 5.6 * (chapter - 1 + floor / count)
                first, factor = 70000 + 100 * chapter + 10 * boss, BOSS_FACTORS[min(chapter, len(BOSS_FACTORS)) - 1]
                arg = ','.join(str(group(first + n, level, enemies(keeper, entry + n, level),
                                         STRENGTH(level) * (.8 + .12 * n) * factor,
                                         boss=keeper, power=powers[n])) for n in range(3))
                boss += 1
            else:
                keeper = {1: '鼓氣豚'}.get(entry) or ('鱗衛' if floor % 4 == 1 else PEOPLE[entry % 15])
                arg = as_json([[1925, .108, .8], [2165, .108, .8], [2406, .108, .8]]
                              if entry == 1 else [[round(p * .175), .108, .8] for p in powers])
            yield Row(entry=entry, floor=floor, chapter=chapter, catalog=kind, arg=arg, ability=as_json(powers),
                      model=id_of(keeper))


def offer_weights(item, level):
    """[up to this player level, weight] pairs."""
    # players would get more talent points than they can use
    if item == 22:
        return [[299, 0]]
    if item == 1:
        return [[299, 800]]
    if item == 700:
        return [[30, 0], [299, 500]]
    if item in STAR_ITEMS:
        return [[level - 1, 0], [level + 4, 300], [level + 15, 10], [299, 0]]
    return [[level - 1, 0], [299, 300]] if level > 1 else [[299, 400]]


def pagoda_offers():
    for k, offer in enumerate(read_list('pagoda_offers'), 1):
        (_, item, amount), = bundle(offer.thing)
        yield Row(entry=k, item_entry=item, item_amount=amount, price=offer.price,
                  discount='[[90,200]]' if item == 25 else '[[30,10],[50,40],[60,10],[70,10]]', need_level=offer.level,
                  level_weight=as_json(offer_weights(item, offer.level)), catalog=20)


# --- exploration
EXPLORATION_NAMES = [('打瞌睡的石堆', '搬家的石堆', '生氣的石山'),
                     ('迷路的風車', '喝醉的風車', '停不下來的風車'),
                     ('打嗝的箱子', '會笑的箱子', '肚子餓的箱子'),
                     ('借走的影子', '不還的影子', '很長很長的影子')]
WILD_BOSSES = ['苔巨人', '風車怪', '饞箱', '信影']
BASES = [(20000, 60000, 100000, (0, 0, 0)),
         (24000, 72000, 120000, (600, 300, 100)),
         (22000, 66000, 110000, (600, 300, 100)),
         (24000, 72000, 120000, (600, 300, 100))]


def exploration_events():
    entry = 0
    for kind, names in enumerate(EXPLORATION_NAMES, 1):
        *health, weights = BASES[kind - 1]
        for quality, name in enumerate(names, 1):
            entry += 1
            number = 20000 + 100 * (kind - 1) + quality
            boss = WILD_BOSSES[kind - 1]
            group(number, 24 + 4 * quality, enemies(boss, entry, 24, 3 + quality), .6, boss=boss)
            yield Row(entry=entry, name=set_text(23001 + 10 * entry, name), class_=1, quality=quality,
                      arg=[kind, number, health[quality - 1]], weight=weights[quality - 1], image_id=kind)
    random_drop(440010, (1.0, [(50, '39塵珠粉', 8), (30, '1金幣', 8000), (15, '200131火種', 2), (5, '7活力', 5)]))
    yield Row(entry=13, name=set_text(23131, '草叢裡的包裹'), class_=2, quality=1, arg=[440010, 1, 0], weight=8000)


def boss_levels():
    for level in [*range(1, 301), 5000]:
        health = {1: 18, 2: 21}.get(level) or (30 + 9 * (level - 3) if level <= 10
                                               else round(93 + 9 * (level - 10) + .0016917 * (level - 10) ** 2))
        attack = {1: .6, 2: .8}.get(level) or round(1 + .16 * (level - 3), 2)
        chance = 0 if level < 5 else min(.433, round(.1 + .0133 * ((level - 5) // 3), 3))
        harm = 0 if level < 5 else min(.217, round(chance / 2 + .0004, 3))
        if level == 5000:
            health, attack = 87126, 800.52
        yield Row(level=level, hp_scale=health, attack_scale=attack, critprob_scale=chance, anticritprob_scale=chance,
                  blockprob_scale=chance, antiblockprob_scale=chance, givedmgmul_scale=harm, getdmgmul_scale=harm)


def exploration_goals():
    """The prizes for points of exploration, for players of all levels: (points, things with their amounts)"""
    at = curve((9, 14000), (40, 310000), (46, 900000), (54, 15500000))
    points = [1000, 2000, 3000, 5000, 7000, 8000, 9000, 10000, *(rounded(at(n)) for n in range(9, 54)), 15500000]
    for n, total in enumerate(points, 1):
        things = collections.Counter({'39塵珠粉': rounded(21 + 6 * n)})
        things.update({'200131火種': 1 + n // 8} if n % 4 == 0 else {'1金幣': rounded(10000 + 1500 * n)})
        things.update({'3鑽石': 30} if n in (10, 20, 30, 40) else {})
        yield total, things


def exploration_points():
    """Forty rows for each of ten bands of player levels. Each row pays all goals that lie before the next row.

    Higher bands have more goals, so some rows join two of them. The same points never bring less there."""
    goals = list(exploration_goals())
    points = [total for total, _ in goals]
    for band, level in enumerate([1, *range(44, 101, 7)]):
        single = 11 + 2 * band          # from this goal on, each has its own row
        rows = [2000, 4000, 6000, *points[5:single:2], *points[single:45 + band]] if band else points[:40]
        paid = 0
        for n, (total, following) in enumerate(zip(rows, [*rows[1:], rows[-1] + 1]), 1):
            prizes = sum((things for at, things in goals if paid <= at < following), collections.Counter())
            paid = following
            yield Row(entry=40 * band + n, level=level, total=total,
                      drop_id=drop(441000 + 100 * band + n, *prizes.items()))


def build():
    table('dungeon_progress', dungeon())
    table('dungeon_fight', dungeon_fights())
    table('dungeon_buff', [Row(entry=k, catalog=k - 1, spell=800000 + 10 * k, arg=5, weight=5) for k in range(1, 7)])
    table('trials_info', trials())
    table('temple_info', temple())
    table('tower_progress', tower_floors())
    name_guards()
    table('tower_buff', tower_drums())
    table('pagoda_chapter_info', pagoda_chapters())
    table('pagoda_floor_info', pagoda_floors())
    values = [(2, 4, 6), (3, 6, 9), (5, 10, 15), (3, 6, 9), (2, 4, 6), (4, 8, 12)]
    table('pagoda_buff_info',
          [Row(entry=3 * kind + n + 1, star=2 * n + 2, catalog=kind, spell=15000 + 10 * kind, level=three[n], weight=5)
           for kind, three in enumerate(values) for n in range(3)])
    table('pagoda_box_info', pagoda_offers())
    table('explore_event_info', exploration_events())
    table('explore_level_hp_info', boss_levels())
    table('explore_drop_info', exploration_points())
    table('bounty_info',
          [Row(entry=1, free_weight='583', diamond_weight='583', match_rule='[[-5,2],[0.78,0.83],[0,0.2,0.8]]', score=1,
               drop=333010),
           Row(entry=2, free_weight='267', diamond_weight='267', match_rule='[[-5,5],[0.88,0.93],[0,0.3,0.7]]', score=3,
               drop=333020),
           Row(entry=3, free_weight='83', diamond_weight='83', match_rule='[[-2,5],[0.98,1.03],[0.1,0.4,0.5]]', score=6,
               drop=333030),
           Row(entry=4, free_weight='[[0,67],[1,30],[2,25],[3,20],[4,15]]',
               diamond_weight='[[0,67],[1,53],[2,49],[3,46],[4,39]]', match_rule='[[-2,5],[1.08,1.13],[0.3,0.5,0.2]]',
               score=12, drop=333040)])
    sites = [('塌了一半的燈塔', 24, 28800),
             ('沒有回音的井', 30, 28800),
             ('掛滿鐘的廢墟', 45, 36000),
             ('樹裡的房子', 60, 36000),
             ('昨天的城', 75, 43200)]
    table('ruin_explorers_name',
          [Row(id=k + 1, entry=set_text(9991000 + k, name), level=level, base_drop=6000000 + k, random_drop=5000000 + k,
               finish_time=seconds, random_time=1800, hero_num=3, icon=k + 1, show_item='[]', max_times=50)
           for k, (name, level, seconds) in enumerate(sites)])
