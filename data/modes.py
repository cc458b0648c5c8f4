"""Places to fight beside the campaign: the cold dungeon, trials, towers, unknown lands, bounties and expeditions."""
from campaign import TOUGH, as_on_the_road, team
from monsters import GROUPS, UNITS, numbered, group
from pace import curve
from rows import *

PEOPLE = ['賴皮', '滾桶豬', '瓜頭', '蹦菇', '樁公', '風車怪', '螺絲蝸', '鼓氣豚', '陶罐兵', '七寸', '長牙', '堆堆', '燭娘', '空甲', '饞箱']
LEADERS = ['鼴將軍', '呆頭鵝', '小燈妖', '賈不虧', '八爪帥', '撞山羊', '苔巨人', '棉婆婆', '晷王', '醋猿', '雪雁帥', '千燈婆', '肥老闆', '鱗衛', '半殼龍', '空甲', '燭娘', '倉鼠王', '信影', '赤焰']


def crowd(leader, turn, level, size=6):
    return team([leader, '燭娘'] if leader == '空甲' else [leader], [PEOPLE[(turn * 5 + n) % len(PEOPLE)] for n in range(5)], size, 0)


# --- the cold dungeon: 1 fight, 2 boss, 3 blessing, 4 map, 5 box, 6 store
STEPS = [1, 5, 1, 4, 2, 3, 1, 6, 1, 5, 2, 3, 1, 4, 1, 6, 2, 5, 1, 3, 1, 4, 2, 5, 1, 3, 1, 6, 2, 5]
OFFERS = '1,1:20,450:20,40:0:10|2,2:20,450:20,40:20:2.5|3,3:20,450:30,60:40:3.5|4,5:20,450:45,90:80:4.5|6,9:20,450:54,108:120:6|10,20:20,450:65,130:200:8'
RULES = '1,1:0:200,1140000,1|2,2:20,3,20:200,1140000,1|3,3:20,3,40:200,1140001,1|4,5:20,3,80:200,1140002,1|6,9:20,3,120:200,1140003,1|10,20:20,3,200:200,1140004,1'
MAP = drop(1150000, (212001, 20), (212002, 5), (3, 200), (20, 300))      # what a whole map leads to
ROOMS = ['冷掉的門', '打翻的柴堆', '灶神的椅子', '黑黑的煙囪', '吹不著的火', '半塊木炭', '漏風的牆', '洗不完的碗', '最冷的灶', '借來的鍋', '結冰的湯', '長長的通風口', '打包的行李', '沒人要的爐子', '最後一根火柴']


def dungeon():
    fights = boxes = 0
    for step, kind in enumerate(STEPS, 1):
        name, award = {3: 530016, 4: 530019, 5: 530017, 6: 530018}.get(kind), 0
        if kind < 3:
            name, award = say(530001 + fights, ROOMS[fights]), 1120000 + 10 * fights
            fights += 1
        if kind == 5:
            award = 1130000 + 10 * boxes
            boxes += 1
        yield step, step, kind, name, {4: str(MAP), 6: RULES}.get(kind, ''), award, OFFERS if kind == 6 else ''


def dungeon_fights():
    """Six groups for every level and step; a step further on they are those of a level above."""
    number = 0
    for place, step in enumerate(step for step, kind in enumerate(STEPS, 1) if kind < 3):
        for level in range(55, 101):
            number += 1
            rise = level - 55 + place
            groups = [group(24000100 + 100 * rise + 10 * n, 55 + rise * .93, crowd(LEADERS[(rise + n) % 20], rise + n, 55), .75 + .05 * n) for n in range(6)]
            yield number, step, level, ','.join(map(str, groups))


# --- trials
TRIALS = {1: ([18, 30, 45, 60, 75, 85], '賈不虧', 100002, ['1'] * 6, '一袋銅板 一箱銀幣 一屋子金幣 一條街的帳 一座城的稅 連本帶利'), 2: ([22, 34, 49, 64, 79, 89], '八爪帥', 110002, ['102'] * 3 + ['103'] * 3, '一鍋 兩鍋 三鍋 五鍋 七鍋 八鍋齊滾'),
          3: ([25, 37, 52, 67, 82, 92], '千燈婆', 130002, ['20'] * 6, '一盞燈 十盞燈 百盞燈 五百盞燈 九百盞燈 千燈'), 4: ([27, 40, 55, 70, 85, 95], '赤焰', 120002, ['700'] * 6, '打噴嚏 流鼻水 發抖 暖手 生火 焚天')}


def trials():
    for kind, (levels, keeper, background, icons, names) in TRIALS.items():
        for d, (level, icon, name) in enumerate(zip(levels, icons, names.split()), 1):
            entry = 10000 + 10 * (kind - 1) + d
            if entry == 10001:
                group(entry, level, [None, keeper], .5, boss=keeper, spells=[1102], power=5013443, numbers=True)
            else:
                places = crowd(keeper, 3 * kind + d, level, 5 if d < 3 else 6)
                if entry == 10003:
                    places[4] = None
                if entry == 10011:
                    places[4] = places[4] or '蹦菇'
                # They come all at once, and nobody is tired yet
                group(entry, level, places, TOUGH(level) * .85, boss=keeper, numbers=True, measured=2 * as_on_the_road(level))
            yield kind, d, say(27011 + 60 * (kind - 1) + 10 * (d - 1), name), 0, level, entry, 0, '0', '[100,32%d%d10]' % (kind, d), 180, background, 'BGM_Battle_Raid', icon


# --- the endless tower
def floors():
    for floor in range(1, 1001):
        decade, place = (floor + 9) // 10, (floor - 1) % 10 + 1
        first = 3000000 + 1000 * decade + 10 * place
        level = 28 + 72 * min(1, floor / 700) ** .85
        tough, measured = TOUGH(level) * (.75 + floor / 900), as_on_the_road(level)
        leader = '赤焰' if floor == 1000 else LEADERS[floor // 10 % 19] if place == 10 else PEOPLE[floor % 15]
        group(9000000 + floor, round(level), crowd(leader, floor // 5, level), tough, boss=leader if place % 5 == 0 else None, measured=measured)
        if place == 10:
            group(9100000 + decade, round(level), crowd(leader, decade, level), tough * 1.1, boss=leader, measured=measured)
        shown = {5: 3, 15: 3, 10: 200001, 1000: 200002}.get(floor, 3 if place == 5 else 200001 if place == 10 else 0)
        yield floor, floor, first, first - 200000, [None, 9000000 + floor, 9100000 + decade if place == 10 else 0], shown


def name_guards():
    """Where nobody leads, another one stands on the terrace of each floor, and the team bears his name."""
    names = dict(zip(column('hero_info', 'entry'), column('hero_info', 'name')))
    heroes = {row[0]: row[1] for row in UNITS.values()}
    for floor in range(1, 1001):
        entry, places, name, *rest = GROUPS[9000000 + floor]
        if floor % 5:
            guard = next(places[(floor + n) % 6] for n in range(6) if places[(floor + n) % 6])
            GROUPS[entry] = (entry, places, names[heroes[guard]], *rest)


def drums():
    for floor in range(1, 1001):
        for option, (price, percent) in enumerate((('[[20,1,10000]]', 5), ('[[20,40,1]]', 10), ('[[20,3,50]]', 15)), 1):
            yield (floor - 1) * 3 + option, floor, price, array([[0, 10000001, percent], [6, 10000002, percent], [3, 10000003, percent]])


# --- the temple, which only developers still see: the first floors of the endless tower, on other ground
def temple():
    for floor in range(1, 61):
        decade, place = (floor + 9) // 10, (floor - 1) % 10 + 1
        first = 3000000 + 1000 * decade + 10 * place
        yield floor, first - 200000, first, 9000000 + floor, 48660 + floor % 3


# --- the tower of a thousand lamps
TOWER = ['門口的燈', '樓梯的燈', '轉角的燈', '窗邊的燈', '走廊的燈', '廚房的燈', '書房的燈', '天井的燈', '鐘樓的燈', '閣樓的燈', '屋頂的燈', '雲裡的燈', '月下的燈', '最高的燈']
UNLOCKS = [10300, 10310, 10320, 10330, 10400, 10410, 10420, 10430, 10440, 10500, 10510, 10520, 10530, 10540]


def tower_chapters():
    for k in range(1, 15):
        fights = ','.join(str(370000 + 10 * k + n) for n in range(3))
        yield (k, 100 + k, say(38001 + 10 * k, TOWER[k - 1]), 373000 + 10 * k, fights, fights, 89199 + k, 89099 + k, (k + 3) // 4, (130, 100, 110, 120)[k % 4], (3000, 1000, 2000, 1000)[k % 4], {1: 21, 2: 33}.get(k, 45),
               UNLOCKS[k - 1], say(38002 + 10 * k, '爬完這裡，就買得到更好的錠'))


# By chapter: who holds a lamp is as strong as the power that is told of him
KEEPERS = [.53, .41, .4, .42, .45, .52, .64, .71, .87, 1]


def kind_of(chapter, floor, count):
    if chapter == 1:
        return [0, 2, 0, 1, 3, 2, 0, 1, 3, 2, 0, 1, 3][floor - 1]
    if floor in ((9, 15, 21) if count == 21 else (9, 19, 29)):
        return 3
    return 0 if floor % 2 else 2 if floor % 4 == 2 else 1


def tower_floors():
    entry, usual = 0, curve((1, 11000), (381, 15500000))
    given = {1: [11000, 12400, 13800], 5: [23000, 25900, 28800], 382: [23974000, 26970800, 29967600]}
    keepers = {5: '饞箱', 9: '千燈婆', 13: '鼴將軍', 140: '空甲', 382: '千燈婆'}
    for chapter in range(1, 15):
        boss, count = 0, {1: 13, 2: 21}.get(chapter, 29)
        for floor in range(1, count + 1):
            entry += 1
            kind = kind_of(chapter, floor, count)
            if kind in (1, 2):
                yield entry, floor, chapter, kind, '', '', 0
                continue
            strength = usual(entry) * (1.55 if kind == 3 else 1)
            powers = given.get(entry) or [nice(strength * n) for n in (1, 1.125, 1.25)]
            if kind == 3:
                keeper, level = keepers.get(entry) or LEADERS[(entry + boss) % 20], 22 + 5.6 * (chapter - 1 + floor / count)
                first = 70000 + 100 * chapter + 10 * boss
                arg = ','.join(str(group(first + n, level, crowd(keeper, entry + n, level), TOUGH(level) * (.8 + .12 * n) * KEEPERS[min(chapter, len(KEEPERS)) - 1], boss=keeper, power=powers[n])) for n in range(3))
                boss += 1
            else:
                keeper = {1: '鼓氣豚'}.get(entry) or ('鱗衛' if floor % 4 == 1 else PEOPLE[entry % 15])
                arg = array([[1925, .108, .8], [2165, .108, .8], [2406, .108, .8]] if entry == 1 else [[round(p * .175), .108, .8] for p in powers])
            yield entry, floor, chapter, kind, arg, array(powers), numbered(keeper)


STAR_FOOD = [105000, 106000, 107000, 108000, 110000, 111000, 112000, 113000, 114000, 115000, 116000, 117000, 118000, 119000]


def bargains():
    offers = [(1, 300000, 300, 1), (104, 6, 300, 1), (700, 50, 500, 1), (20, 400, 400, 1), (4, 200, 500, 50), (11, 500, 500, 1), (9999, 10, 500, 1), (22, 20, 400, 1), (25, 5, 500, 1), (410, 10, 500, 37)]
    offers += [(STAR_FOOD[k], 2, price, 15 + 5 * k) for k, price in enumerate((400, 440, 480, 520, 800, 880, 960, 1040, 1120, 1600, 1760, 1920, 2080, 2240))]
    offers += [(10390, 50, 200, 15), (10490, 50, 400, 30), (10590, 50, 600, 55)]
    for k, (item, amount, price, level) in enumerate(offers, 1):
        # Twenty talent points at once would be more than all three books take, and leave those on the way without any use
        weights = [[299, 0]] if item == 22 else [[299, 800]] if k == 1 else [[30, 0], [299, 500]] if k == 3 else [[level - 1, 0], [level + 4, 300], [level + 15, 10], [299, 0]] if 11 <= k <= 24 else [[level - 1, 0], [299, 300]] if level > 1 else [[299, 400]]
        yield k, item, amount, price, '[[90,200]]' if k == 9 else '[[30,10],[50,40],[60,10],[70,10]]', level, array(weights), 20


# --- unknown lands
LANDS = [('打瞌睡的石堆', '搬家的石堆', '生氣的石山'), ('迷路的風車', '喝醉的風車', '停不下來的風車'), ('打嗝的箱子', '會笑的箱子', '肚子餓的箱子'), ('借走的影子', '不還的影子', '很長很長的影子')]
HOSTS = ['苔巨人', '風車怪', '饞箱', '信影']
BASES = [(20000, 60000, 100000, (0, 0, 0)), (24000, 72000, 120000, (600, 300, 100)), (22000, 66000, 110000, (600, 300, 100)), (24000, 72000, 120000, (600, 300, 100))]


def finds():
    entry = 0
    for kind, names in enumerate(LANDS, 1):
        *health, weights = BASES[kind - 1]
        for quality, name in enumerate(names, 1):
            entry += 1
            number = 20000 + 100 * (kind - 1) + quality
            group(number, 24 + 4 * quality, crowd(HOSTS[kind - 1], entry, 24, 3 + quality), .6, boss=HOSTS[kind - 1])
            yield entry, say(23001 + 10 * entry, name), 1, quality, [kind, number, health[quality - 1]], weights[quality - 1], kind
    lots(440010, (1.0, [(50, 39, 8), (30, 1, 8000), (15, 200131, 2), (5, 7, 5)]))
    yield 13, say(23131, '草叢裡的包裹'), 2, 1, [440010, 1, 0], 8000, 0


def growth_of_hosts():
    for level in [*range(1, 301), 5000]:
        health = {1: 18, 2: 21}.get(level) or (30 + 9 * (level - 3) if level <= 10 else round(93 + 9 * (level - 10) + .0016917 * (level - 10) ** 2))
        attack = {1: .6, 2: .8}.get(level) or round(1 + .16 * (level - 3), 2)
        chance = 0 if level < 5 else min(.433, round(.1 + .0133 * ((level - 5) // 3), 3))
        harm = 0 if level < 5 else min(.217, round(chance / 2 + .0004, 3))
        if level == 5000:
            health, attack = 87126, 800.52
        yield (level, float(health), attack) + (float(chance),) * 4 + (float(harm),) * 2


def points():
    """Ten bands by level. From the second to the last each asks for more by the same share."""
    more, last = curve((44, 1), (100, 10)), curve((44, 900000), (100, 15500000))
    bands = [(1, [1000, 2000, 3000, 5000, 7000, 8000, 9000, 10000, 14000], 310000),
             *((level, [nice(each * more(level)) for each in (2000, 4000, 6000)], int(round(last(level), -5))) for level in range(44, 101, 7))]
    for band, (level, first, most) in enumerate(bands):
        at = curve((len(first), first[-1]), (40, most))
        for n in range(1, 41):
            yield 40 * band + n, level, first[n - 1] if n <= len(first) else most if n == 40 else nice(at(n)), 441000 + 100 * band + n


def build():
    table('dungeon_progress', 'id progress catalog name server_arg award_info range', dungeon())
    table('dungeon_fight', 'entry progress level groups', dungeon_fights())
    table('dungeon_buff', 'entry catalog spell arg weight', [(k, k - 1, 800000 + 10 * k, 5, 5) for k in range(1, 7)])
    table('trials_info', 'class difficulty name icon unlock_level npc_group transform_drop_id transform_ratio grade_drop time fight_bg default_music award_icon', trials())
    table('temple_info', 'floor drops first_drops group description', temple())
    table('tower_progress', 'entry progress first_award award_info npc_group client_show_itemid', floors())
    name_guards()
    table('tower_buff', 'id stage_entry cost_item buff_list', drums())
    table('pagoda_chapter_info', 'entry stage_ID name award fight_drop boss_drop free_box_drop pay_box_drop frame_id image_id tower_id stars unlock_item item_name', tower_chapters())
    table('pagoda_floor_info', 'entry floor chapter catalog arg ability model', tower_floors())
    values = [(2, 4, 6), (3, 6, 9), (5, 10, 15), (3, 6, 9), (2, 4, 6), (4, 8, 12)]
    table('pagoda_buff_info', 'entry star catalog spell level weight', [(3 * kind + n + 1, 2 * n + 2, kind, 15000 + 10 * kind, three[n], 5) for kind, three in enumerate(values) for n in range(3)])
    table('pagoda_box_info', 'entry item_entry item_amount price discount need_level level_weight catalog', bargains())
    table('explore_event_info', 'entry name class quality arg weight image_id', finds())
    table('explore_level_hp_info', 'level hp_scale attack_scale critprob_scale anticritprob_scale blockprob_scale antiblockprob_scale givedmgmul_scale getdmgmul_scale', growth_of_hosts())
    table('explore_drop_info', 'entry level total drop_id', points())
    table('bounty_info', 'entry free_weight diamond_weight match_rule score drop',
          [(1, '583', '583', '[[-5,2],[0.78,0.83],[0,0.2,0.8]]', 1, 333010), (2, '267', '267', '[[-5,5],[0.88,0.93],[0,0.3,0.7]]', 3, 333020), (3, '83', '83', '[[-2,5],[0.98,1.03],[0.1,0.4,0.5]]', 6, 333030),
           (4, '[[0,67],[1,30],[2,25],[3,20],[4,15]]', '[[0,67],[1,53],[2,49],[3,46],[4,39]]', '[[-2,5],[1.08,1.13],[0.3,0.5,0.2]]', 12, 333040)])
    sites = [('塌了一半的燈塔', 24, 28800), ('沒有回音的井', 30, 28800), ('掛滿鐘的廢墟', 45, 36000), ('樹裡的房子', 60, 36000), ('昨天的城', 75, 43200)]
    table('ruin_explorers_name', 'id entry level base_drop random_drop finish_time random_time hero_num icon show_item max_times',
          [(k + 1, say(9991000 + k, name), level, 6000000 + k, 5000000 + k, seconds, 1800, 3, k + 1, '[]', 50) for k, (name, level, seconds) in enumerate(sites)])
