"""The campaign: the road, the dreams beside it, and the places that lend their look to other fights."""
import stories
from heroes import RARE
from monsters import EQUAL, GROUPS, VOCATION, group, numbered
from pace import curve
from people import HEROES, MONSTERS, OTHERS
from rows import *

NORMAL, DREAM = 1, 2
LARGE = {row[0] for row in MONSTERS + OTHERS if row[4]}        # who leads where he stands
BATTLE, BIG = 'Combat_Campaign', 'Combat_Boss'
TOUGH = curve((1, .25), (4, .45), (8, .7), (14, .9), (25, 1), (40, 1.1), (80, 1.4))     # how even the fights are, by the enemies' level
# How much tougher each stage's enemies are than that, and the power that wins four of five fights there. `balance` measures both
MEASURED = {int(stage): (float(tougher), int(power)) for stage, tougher, power in map(str.split, read('toughness.txt'))}
STORIES = {10010: (3, ''), 10020: (3, ''), 10040: (3, ''), 10050: (1, '31105'), 11040: (1, '31204'), 12020: (2, '[2011]'), 13010: (2, '[3021]'), 13030: (1, '31403'), 14030: (1, '31503'),
           14060: (1, '31506'), 17060: (1, '31806'), 18030: (1, '31903'), 18060: (1, '31906'), 10030: (3, '')}


def road():
    """[(entry, name, level, item, who lives there, [(stage's name, text, leaders), ...]), ...]"""
    chapters = []
    for line in read('campaign.txt'):
        if line[0] == '=':
            entry, name, level, item, *people = line[2:].split(' ')
            chapters.append((int(entry), name, int(level), int(item), people, []))
        else:
            name, text, leaders = line.split('\t')
            chapters[-1][5].append((name, text, leaders.split(' ')))
    return chapters


# People with a name of their own: there is one of each, in all waves of a fight
ONCE = set('赤焰 鼴將軍 賈不虧 八爪帥 撞山羊 晷王 棉婆婆 醋猿 長牙 雪雁帥 千燈婆 肥老闆 半殼龍 倉鼠王 不眠王 信影'.split())


def others(people, count, turn, gone):
    """Who else of those who live there stands in a team."""
    crowd, gone = [], set(gone) & ONCE
    for k in range(turn, turn + 100):
        who = people[k % len(people)]
        if len(crowd) < count and who not in gone:
            crowd.append(who)
            gone |= {who} & ONCE
    return crowd


def team(leaders, people, size, turn, gone=()):
    """The leader in the middle of the front; who hits and who holds stands in front, who helps behind."""
    places = [None] * 6
    places[1] = leaders[0]
    crowd = leaders[1:] + others(people, size - len(leaders), turn, [*gone, *leaders])
    for who in crowd[:size - 1]:
        front, back = [0, 2], [4, 3, 5]
        order = front + back if VOCATION[numbered(who)] in (1, 2) else back + front
        places[next(p for p in order if places[p] is None)] = who
    return places


def size(level):
    return 2 if level < 2 else 3 if level < 7 else 4 if level < 11 else 5 if level < 18 else 6


def energy(level):
    return 6


def ground(chapter):
    """Each chapter of the road has its own. The first shares the town, the tenth the night market."""
    return {1: 100001, 10: 100027}.get(chapter, 100100 + chapter)


def experience(level):
    return round(energy(level) * (8 + .25 * level + .1 * max(0, level - 10)))


STAGE = ('entry name description idx catalog move_type last_stage relation_stage chapter unlock_level energy maxcount gold player_xp unit_xp visible_drops first_drop group hero_icon fight_bg fight_bg_type '
         'bg_offset_x scene default_music story_id cgstory_id ability is_story')


def six(groups):
    return (list(groups) + [0] * 6)[:6]


def stage(entry, story=(0, 0), **fields):
    """A row of `stage_info`; what isn't said is 0."""
    row = dict.fromkeys(STAGE.split(), 0)
    row.update(entry=entry, story_id=story[0], cgstory_id=story[1], **fields)
    return tuple(row.values())


def tougher(entry):
    """Where nobody has been yet they go on as the last ones did."""
    if entry in MEASURED:
        return MEASURED[entry][0]
    last = sorted(stage for stage in MEASURED if len(str(stage)) == len(str(entry)) and stage < entry)[-8:]
    return sum(MEASURED[stage][0] for stage in last) / len(last) if last else 1


def levels():
    """Of the enemies in all stages of the road."""
    chapters = road()
    for k, (chapter, _, level, _, _, stages) in enumerate(chapters):
        end = chapters[k + 1][2] if k + 1 < len(chapters) else level + 6
        for idx in range(1, len(stages) + 1):
            yield chapter + 10 * idx, level + (end - level) * (idx - 1) / len(stages)


LEVELS = dict(levels())


def as_on_the_road(level, around=6):
    """How much tougher than others of their level those are who stand on the road there: no mode is easier."""
    near = sorted((stage for stage in LEVELS if stage in MEASURED), key=lambda stage: abs(LEVELS[stage] - level))[:around]
    return float('%.3g' % (sum(MEASURED[stage][0] for stage in near) / around))


ALWAYS_WON = 10050      # whatever happens there


def waves(entry, now, turn, leaders, people, is_last):
    """Who waits in a stage of the road at that level."""
    first, last = entry * 100 + 110, entry * 100 + 120
    if entry == 10010:
        return [group(first, 1, [None, '賴皮', None, None, '賴皮'], .1, rank=EQUAL), group(last, 1, [None, '賴皮', None, None, '赤焰'], .12, rank=EQUAL)]
    if entry == ALWAYS_WON:
        return [group(first, 6, [None, '赤焰', None, '賴皮', None, '賴皮'], 1.2, boss='赤焰')]
    if entry < 11000:       # the first chapter: they hardly hurt, but stand long enough for a lesson
        return [group(last, now, team(leaders, people, 3, turn), .15, rank=EQUAL)]
    leader = numbered(leaders[0])
    rise, measured = TOUGH(now) * (1.08 if is_last else 1), tougher(entry)
    if leader in RARE:
        rise *= .7          # the great ones hold back
    vanguard = team(others(people, 1, turn, leaders), people, max(2, size(now) - 2), turn, leaders)
    return [group(first, now, vanguard, rise * .8, measured=measured),
            group(last, now, team(leaders, people, size(now), turn + 1, vanguard), rise, boss=leaders[0] if is_last or leader in LARGE else None, measured=measured)]


def normal():
    last = 0
    for k, (chapter, _, _, _, people, stages) in enumerate(road()):
        for idx, (title, text, leaders) in enumerate(stages, 1):
            entry, is_last = chapter + 10 * idx, idx == len(stages)
            now = LEVELS[entry]
            groups = waves(entry, now, idx, leaders, people, is_last)
            yield stage(entry, name=words(title), description=words(text), idx=idx, catalog=NORMAL, last_stage=last, chapter=chapter, unlock_level=max(1, round(now) - 4),
                        energy=energy(now), gold=round(1200 + 220 * now + 6 * now ** 1.6), player_xp=experience(now), unit_xp=round(min(30 + 14 * now, 60 + 2 * now)),
                        visible_drops=1000000 + entry, first_drop=entry, group=six(groups), hero_icon=numbered(leaders[0]), fight_bg=ground(k + 1), fight_bg_type=1,
                        default_music=BIG if is_last else BATTLE, story=stories.stage(entry, '%d-%d' % (chapter, idx), len(groups), ground(k + 1)),
                        ability=recommended(entry, groups), is_story=int(entry in STORIES))
            last = entry


def recommended(entry, groups):
    return MEASURED[entry][1] if entry in MEASURED else max(nice(GROUPS[g][5]) for g in groups)


def dreams():
    """Each chapter is one hero's dream; he himself stands at its end."""
    last = 0
    for k, line in enumerate(read('dreams.txt'), 1):
        dreamer, *said = line.split('\t')
        chapter, level = 109000 + 1000 * k, round(13 + 37 * (k - 1) / 29)
        enemies = 13 + 37 * (k - 1) / 29        # so that each can be won when it opens
        place = (k - 1) % 19
        people = road()[place][4]
        for idx, title in enumerate(said, 1):
            entry, boss = (100 + k) * 10000 + 10 * idx, idx == 6
            now = enemies + .35 * idx
            leaders = [dreamer if boss or idx == 3 else people[0]]
            vanguard = team(others(people, 1, idx, leaders), people, max(2, size(now) - 2), idx, leaders)
            measured = tougher(entry)
            groups = [group(entry * 100 + 110, now, vanguard, TOUGH(now) * .85, measured=measured),
                      group(entry * 100 + 120, now, team(leaders, people, size(now), idx + 2, vanguard), TOUGH(now) * (1.1 if boss else 1), boss=dreamer if boss else None, measured=measured)]
            relation = 10010 if k > 19 else road()[place][0] + 10 * min(idx, len(road()[place][5]))
            is_end = (k, idx) == (30, 6)        # of all dreams
            yield stage(entry, name=say(9500702, title) if is_end else words(title), description=words('聲音從枕頭底下傳來，東西都大了一號。'), idx=idx, catalog=10, move_type=1,
                        last_stage=last, relation_stage=relation, chapter=chapter, unlock_level=level, energy=8, maxcount=5, gold=round(2000 + 300 * now),
                        player_xp=100 if is_end else round(8 * (8 + .25 * now) * .6), unit_xp=round(60 + 3 * now), visible_drops=1030000 + entry,
                        first_drop=(30000 if is_end else 40000000) + entry, group=six(groups), hero_icon=numbered(dreamer), fight_bg=100029, fight_bg_type=1, default_music='Combat_Dream',
                        story=stories.stage(entry, 'dream-%d' % chapter, 2) if idx == 1 else (0, 0), ability=recommended(entry, groups))
            last = entry


# Places that other fights take place in: stage, background, how it is drawn, music
PLACES = [(10, 100018, 1, BATTLE), (11, 100016, 1, BATTLE), (12, 100002, 1, 'BGM_Battle_Raid'), (13, 100006, 1, 'BGM_Battle_Raid'), (14, 100010, 1, 'BGM_Battle_Raid'), (15, 100016, 1, 'BGM_Battle_Raid'),
          (16, 100001, 1, 'Combat_Arena'), (17, 100001, 1, 'Combat_Arena'), (18, 100004, 1, BATTLE), (19, 100008, 1, BIG), (20, 100007, 1, BATTLE), (21, 100003, 1, BATTLE)]
# Heroes to be tried: stage, who, with whom
TRIES = [(202, 3021), (203, 3051), (204, 3081), (205, 3141), (206, 3151), (207, 3121), (208, 4101), (209, 4251), (210, 4011), (302, 2091), (303, 3071), (304, 3061), (305, 2081), (306, 3041), (307, 3211), (308, 3221)]
FRIENDS = [1031, 2091, 3041, 2011, 3071]


def elsewhere():
    def place(entry, chapter, background, drawn, music, groups=(), hero=0, name=0, scene=0):
        return stage(entry, name=name, idx=1, catalog=NORMAL, move_type=1, chapter=chapter, unlock_level=1, group=six(groups), hero_icon=hero, fight_bg=background, fight_bg_type=drawn,
                     default_music=music, story=(0, scene))
    for entry, background, drawn, music in PLACES:
        yield place(entry, entry, background, drawn, music)
    for chapter in range(1, 15):
        yield place(100 + chapter, 100 + chapter, 10, 1 if chapter == 4 else 0, BATTLE)
    yield place(301, 0, 100005, 1, BATTLE)
    names = dict(zip(column('hero_info', 'entry'), column('hero_info', 'name')))
    for entry, hero in TRIES:
        others = [friend for friend in FRIENDS if friend != hero][:4]
        front = VOCATION[hero] in (1, 2)
        ours = [others[0], hero if front else others[1], None, others[2], others[1] if front else hero, others[3]]
        groups = [group(8000000 + entry * 100 + 1, 60, ours, 1.1, rank=EQUAL), group(8000000 + entry * 100 + 2, 58, ['賴皮', '苔巨人', '滾桶豬', '燭娘', '小燈妖', '蹦菇'], 1, boss='苔巨人')]
        yield place(entry, 0, 100003, 1, BIG, groups, hero, names[hero])
    # The first fight of all: three of ours in front, three behind, against the Ember army
    ours = group(100001, 20, [1031, '晨叔', 4011, 2091, 3041, 3071], rank=EQUAL)
    theirs = group(100004, 21, ['賴皮', '赤焰', '賴皮', '棉婆婆', '信影', '小燈妖'], rank=EQUAL, star='赤焰')
    yield place(1000, 0, 100031, 1, BIG, [ours, 0, 0, theirs], 7061, name=names[7061], scene=stories.OPENING)


def chapters():
    for k in [*range(10, 22), *range(101, 115)]:
        yield k, '', 1, k, [0, 0, 0], [0, 0, 0], 0, 0
    for k, (entry, name, level, item, people, stages) in enumerate(road(), 1):
        stars = [3, 9, 15] if k == 1 else [n * (6 if k <= 6 else len(stages)) for n in (1, 2, 3)]
        yield entry, str(say(90001 + 10 * k, name)), k, NORMAL, stars, [3200000 + 1000 * k + 10 * n for n in (1, 2, 3)], entry, item
    heroes = {hero[1]: hero[0] for hero in HEROES}
    for k, line in enumerate(read('dreams.txt'), 1):
        dreamer = line.split('\t')[0]
        yield 109000 + 1000 * k, str(say(90301 + 10 * k, dreamer + '的夢')), k, DREAM, [6, 12, 18], [1200000 + 1000 * k + 10 * n for n in (1, 2, 3)], DREAMLAND[dreamer], 3 if k == 30 else heroes[dreamer]


# Whose dream is light, strange or dark: the picture behind it
DREAMLAND = {dreamer: land for land, dreamers in enumerate(['當歸 老湯 牧笛 蜜兒 蒼嵐 開山 柴扉 糯米 咚咚 煙雨', '鐵伯 呱爺 匣鳴 滴答 騰霞 海棠 斗翁 翰林 竹馬 青花', '石墩 磐岳 緋燈 汐音 柳弦 烏啼 洪鐘 曇香 霜華 織星'], 1)
             for dreamer in dreamers.split()}

DAILY = [(1001, 4000017, '收銅板', 23, 1, 11000), (1002, 4000018, '熬藥水', 23, 2, 13000), (1005, 4000020, '撿進階石', 27, 2, 15000), (1006, 4000021, '挖金屬', 27, 1, 17000),
         (1003, 4000025, '敲突破石', 30, 1, 19000), (1004, 4000019, '磨神器', 32, 2, 21000), (1007, 4000100, '串珠子', 34, 1, 23000), (1008, 4000101, '養星火', 56, 2, 25000)]
STEPS = '第一層 第二層 第三層 第四層 第五層 第六層 第七層 第八層 第九層 第十層 最裡面'.split()
KEEPERS = ['賈不虧', '八爪帥', '千燈婆', '鼴將軍', '醋猿', '鱗衛', '小燈妖', '半殼龍']


def daily_levels(opens):
    rest = [33, 41, 49, 57, 66, 75, 82, 90]
    if opens == 23:
        return [23, 23, 23] + rest
    return [opens] * 3 + [min(100, max(opens, round(opens + (100 - opens) * n / 8))) for n in range(1, 9)]


def daily():
    for chapter, _, _, opens, _, _ in DAILY:
        k = chapter - 1000
        for idx, level in enumerate(daily_levels(opens), 1):
            entry = k * 1000 + idx
            hidden = 701000 + idx - 1 if k == 1 else 703110 + idx if k == 8 else 710000 + 100 * k + idx
            first = 700000 + 2 * (idx - 1) if k == 1 else 703010 + idx if k == 8 else 720000 + 100 * k + idx
            number = 2370103 + 6 * (idx - 1) if k == 1 else 2370154 + 6 * (idx - 1) if k == 8 else 2371000 + 100 * k + idx
            people = ['賴皮', '蹦菇', '滾桶豬', '瓜頭', '樁公']
            group(number, level, team([KEEPERS[k - 1]], people, size(level), idx + k), TOUGH(level) * .8, boss=KEEPERS[k - 1])
            yield entry, say(4000000 + idx, STEPS[idx - 1]), idx, idx, chapter, entry - 1 if idx > 1 else 0, level, 0, 0, 0, hidden, first, number, k


MATES = ['三人三影', '一起推車', '別跟丟', '你先我後', '橋那邊見', '分一半', '換手', '三盞燈', '繩子夠長', '背對背', '輪流睡', '同一把傘', '數到三一起', '最後一塊', '腳步聲', '別回頭', '搭個肩', '順路', '三封信', '月亮在左邊', '還有多遠', '歇一會', '快到了', '到了']


TOGETHER = curve((26, 1.7), (40, 1.7), (43, 1.55), (50, 1.4), (56, 1.6), (60, 2.1), (84, 2.7))  # three who are as far as the stage asks win most times


def together():
    """Three places in three turns; the strongest waits at the end."""
    levels = [26, 29, 30, 32] + [round(32 + 52 * n / 20) for n in range(1, 21)]
    places = {1: [0, 1, None, 0, 1, 2, None, 1, None], 2: [0, 1, 2] + [None] * 6}
    people, boss = road(), None
    for k, level in enumerate(levels, 1):
        entry = 209010 + 1000 * k
        place = min(18, 3 + k * 2 // 3)
        chapter = people[place]
        boss = next(stage[2][0] for stage in reversed(chapter[5]) if stage[2][0] != boss)      # never the one who waits next door
        for n in range(3):
            group(entry * 10 + n, level, team([boss if n == 2 else chapter[4][n]], chapter[4], 6, k + n), TOGETHER(level) + .1 * n, boss=boss if n == 2 else None)
        groups = [0 if n is None else entry * 10 + n for n in places.get(k, [0, 1, None, 1, 0, 2, 2, 1, None] if k % 2 else [0, 1, 2, 1, None, 0, None, 2, 1])]
        title = say(619011, MATES[0]) if k == 1 else words(MATES[k - 1])
        text = say(609762, '路太寬了，一個人走不完。') if k == 1 else words('三個人，三條路，一個出口。')
        power = {1: 125000, 2: 208000, 24: 44873000}.get(k) or nice(208000 * (44873000 / 208000) ** ((k - 2) / 22))
        extra = ['', '', array([[entry, 1], [entry, 1]]), array([[entry, 1]] * 3)]
        yield (entry, title, text, k, 0, entry - 1000 if k > 1 else 0, level, entry, entry + 5, extra, groups, 3021 if k == 1 else numbered(boss), ground(place + 1), 1, BIG, power)


def events():
    for k in range(1, 4):
        yield 10000 + k, 1001, 3, 101, 0, 0, 0, 0, 100, [k, -50, 200 + 100 * k, 0, 0, 2, 1000, 0]
    for k in range(1, 4):
        yield 10003 + k, 1001, 2, 101, 0, 0, 0, 0, 100, [k, 600, 0, 300, 0, 0, 0, 0]
    for k in range(1, 4):
        yield 10006 + k, 1001, 0, 101, 1999 + k, 0, 0, 0, 100, [701000 + k, 7, 10, 0, 0, 1000, 1, 0]
    yield 10010, 1001, 8, 101, 2500, 0, 0, 0, 100, [0] * 8


SNOW = [('ground_snow_%d' % (1 + k % 2), 1, 300 * k, 215) for k in range(7)]
# What moves on a ground, behind everybody: the effect, the far layer (1 or 2), and where in its picture, from the upper left corner
MOVING = {100001: [('ground_birds', 2, 490, 196)],
          100027: [('ground_firework_1', 2, 380, 180), ('ground_firework_2', 2, 610, 176), ('ground_firework_3', 2, 960, 180)],
          100029: [('ground_dream', 2, 490, 236), ('ground_dream', 2, 1040, 236)],
          100102: [('ground_sails', 1, 1040, 190), ('ground_leaves_orange', 1, 604, 236)],
          100103: [('ground_lampion_1', 1, 150, 130), ('ground_lampion_3', 1, 262, 150), ('ground_lampion_3', 1, 330, 112), ('ground_lampion_3', 1, 694, 130), ('ground_lampion_2', 1, 756, 160), ('ground_lampion_1', 1, 868, 130), ('ground_lampion_1', 1, 1010, 150), ('ground_lampion_3', 1, 1076, 120), ('ground_lampion_2', 1, 1240, 140), ('ground_leaves_green', 1, 400, 190), ('ground_leaves_green', 1, 600, 170)],
          100104: [('ground_sails_noon_1', 1, 490, 204), ('ground_sails_noon_2', 1, 1076, 182), ('ground_sails_far_1', 2, 214, 185), ('ground_sails_far_2', 2, 300, 207), ('ground_sails_far_2', 2, 760, 194), ('ground_sails_far_3', 2, 862, 172), ('ground_sails_far_1', 2, 1090, 213)],
          100105: [('ground_gear_1', 1, 588, 290), ('ground_gear_2', 1, 404, 320), ('ground_smoke', 2, 336, 190), ('ground_smoke', 2, 1090, 198)],
          100106: [('ground_steam_1', 1, 404, 150), ('ground_steam_2', 1, 576, 150), ('ground_steam_2', 1, 378, 172), ('ground_steam_1', 1, 602, 172), ('ground_birds', 2, 490, 210)],
          100107: [('ground_birds', 2, 490, 196)],
          100108: [('ground_leaves_red', 1, 290, 256), ('ground_leaves_red', 1, 700, 256), ('ground_leaves_red', 1, 1196, 256)],
          100109: SNOW,
          100111: [('ground_stars', 2, 490, 166)],
          100112: [('ground_stars', 2, 490, 166)],
          100113: [('ground_sign', 1, 1004, 228), ('ground_pages', 1, 640, 190)],
          100114: [('ground_breath', 1, 582, 272)],
          100115: SNOW,
          100116: [('ground_steam_1', 1, 490, 256)],
          100117: [('ground_letter_1', 2, 310, 192), ('ground_letter_2', 2, 690, 178), ('ground_letter_1', 2, 836, 210), ('ground_letter_2', 2, 1060, 176), ('ground_letter_2', 2, 130, 182)],
          100118: [('ground_sheep_1', 1, 490, 300), ('ground_sheep_2', 1, 1180, 330)],
          100119: [('ground_stars', 1, 490, 166)]}


def moving(stages):
    """Every fight on such a ground has them; the set is called by the ground's number."""
    ground, scene = STAGE.split().index('fight_bg'), STAGE.split().index('scene')
    stages = [[*row[:scene], row[ground] if row[ground] in MOVING else row[scene], *row[scene + 1:]] for row in stages]
    if lost := MOVING.keys() - {row[ground] for row in stages}:
        raise SystemExit('Something moves on grounds where nobody fights: %s' % sorted(lost))
    return stages


def decorations():
    zoom, height = 1.2, 640         # of the grounds on the screen; of their pictures
    entry = 10
    for ground, things in MOVING.items():
        for effect, layer, x, y in things:
            entry += 1
            yield entry, effect, round(x * zoom), round((height - y) * zoom), ground, layer


def build():
    table('chapter_info', 'entry name idx catalog star_req award background client_show_itemid', chapters())
    table('stage_info', STAGE, moving([*elsewhere(), *normal(), *dreams()]))
    table('stage_info_scene', 'entry name location_x location_y scene level',
          [(1, 's1', 1485, 625, 1, 0), (2, 's2', 1281, 759, 1, 0), (3, 's3', 832, 507, 1, 0), (4, 's4', 195, 844, 1, 1), (5, 's5', 423, 634, 1, 1), (6, 's5', 599, 680, 1, 1), (7, 's5', 629, 710, 1, 1),
           (8, 's5', 1065, 689, 1, 1), (9, 's5', 1297, 719, 1, 1), (10, 's5', 1030, 634, 1, 1), *decorations()])
    table('story_stage_info', 'stage_entry catalog arg', [(entry, kind, [arg]) for entry, (kind, arg) in STORIES.items()])
    table('daily_chapter_info', 'entry name idx catalog unlock_level open_days max_times background',
          [(entry, say(name, title), k, entry, level, '[1,3,5,7]' if odd == 1 else '[2,4,6,7]', 2, picture) for k, (entry, name, title, level, odd, picture) in enumerate(DAILY, 1)])
    table('daily_stage_info', 'entry name idx catalog chapter pre_stage_need unlock_level gold player_xp unit_xp invisible_drops first_drop npc_group hero_icon', sorted(daily()))
    table('teamstage_info', 'entry name description idx move_type last_stage unlock_level visible_drops first_drop drop_ group hero_icon fight_bg fight_bg_type default_music ability', together())
    table('story_info', 'entry story_id class node time_begin time_end is_loop time_loop top_sense arg', events())
