"""The stages: the campaign, the dreams, and the backgrounds that other fights use."""
import itertools
from statistics import mean

import stories
from heroes import RARE
from monsters import EQUAL, GROUPS, VOCATION, group, id_of
from hero_power import curve
from people import HERO_OF, MONSTERS
from rows import *

NORMAL, DREAM = 1, 2
ENERGY = 6             # that a stage of the campaign costs
LARGE = {monster.id for monster in MONSTERS if monster.size == 'large'}        # these lead their wave
BATTLE, BIG = 'Combat_Campaign', 'Combat_Boss'
# How strong enemies are compared with a hero of the same level, by that level
STRENGTH = curve((1, .25), (4, .45), (8, .7), (14, .9), (25, 1), (40, 1.1), (80, 1.4))
# For each stage a factor on top of that, and the power that wins 80 % of the fights. Both are measured by `balance`
MEASURED = {int(stage): (float(tougher), int(power)) for stage, tougher, power in map(str.split, read('toughness.txt'))}
# Stages whose fight is a part of the story: `catalog` and `arg` of story_stage_info
STORIES = {10010: (3, ''), 10020: (3, ''), 10040: (3, ''), 10050: (1, '31105'), 11040: (1, '31204'),
           12020: (2, '[2011]'), 13010: (2, '[3021]'), 13030: (1, '31403'), 14030: (1, '31503'), 14060: (1, '31506'),
           17060: (1, '31806'), 18030: (1, '31903'), 18060: (1, '31906'), 10030: (3, '')}


def campaign_chapters():
    """The chapters of lists/campaign.txt with their stages."""
    for chapter in read_list('campaign'):
        stages = (text.split('  ') for text in chapter.texts)
        yield Row(**chapter | {'people': chapter.people.split(' ')},
                  stages=[Row(name=name, text=text, leaders=leaders.split(' ')) for name, text, leaders in stages])


CHAPTERS = list(campaign_chapters())
DREAMS = read_list('dreams', picture={'light': 1, 'strange': 2, 'dark': 3})
# Bosses: each appears at most once in all waves of a fight
ONCE_PER_FIGHT = '赤焰 鼴將軍 賈不虧 八爪帥 撞山羊 晷王 棉婆婆 醋猿 長牙 雪雁帥 千燈婆 肥老闆 半殼龍 倉鼠王 不眠王 信影'.split()


def other_members(people, count, turn, gone):
    """The other members of a wave, from the monsters of the chapter."""
    crowd, gone = [], set(gone) & set(ONCE_PER_FIGHT)
    for k in range(turn, turn + 100):
        who = people[k % len(people)]
        if len(crowd) < count and who not in gone:
            crowd.append(who)
            gone |= {who} & set(ONCE_PER_FIGHT)
    return crowd


def team(leaders, people, size, turn, gone=()):
    """The leader stands in the middle of the front row, attackers and defenders beside, all others in the back row."""
    places = [None] * 6
    places[1] = leaders[0]
    crowd = leaders[1:] + other_members(people, size - len(leaders), turn, [*gone, *leaders])
    for who in crowd[:size - 1]:
        front, back = [0, 2], [4, 3, 5]
        order = front + back if VOCATION[id_of(who)] in (1, 2) else back + front
        places[next(p for p in order if places[p] is None)] = who
    return places


def wave_size(level):
    """How many enemies a wave has."""
    return 2 if level < 2 else 3 if level < 7 else 4 if level < 11 else 5 if level < 18 else 6


def background(chapter):
    """The background of a chapter. The first shares that of the town, the tenth that of the night market."""
    return {1: 100001, 10: 100027}.get(chapter, 100100 + chapter)


def experience(level):
    """The player's experience for a win."""
    return round(ENERGY * (8 + .25 * level + .1 * max(0, level - 10)))


def padded(groups):
    """`group` columns have six places."""
    return (list(groups) + [0] * 6)[:6]


def stage(entry, story=(0, 0), **fields):
    """A row of `stage_info`."""
    return Row(entry=entry, story_id=story[0], cgstory_id=story[1], **fields)


def measured_factor(entry):
    """The measured factor of a stage; without a measurement the average of the eight stages before."""
    if entry in MEASURED:
        return MEASURED[entry][0]
    last = sorted(stage for stage in MEASURED if len(str(stage)) == len(str(entry)) and stage < entry)[-8:]
    return sum(MEASURED[stage][0] for stage in last) / len(last) if last else 1


def stage_levels():
    """The level of the enemies in each stage of the campaign."""
    for chapter, following in itertools.zip_longest(CHAPTERS, CHAPTERS[1:]):
        end = following.level if following else chapter.level + 6
        count = len(chapter.stages)
        for idx in range(1, count + 1):
            yield chapter.id + 10 * idx, chapter.level + (end - chapter.level) * (idx - 1) / count


LEVELS = dict(stage_levels())


def average_factor(level, around=6):
    """The average measured factor of the campaign stages of that level, so that other modes aren't easier."""
    near = sorted(LEVELS.keys() & MEASURED.keys(), key=lambda stage: (abs(LEVELS[stage] - level), stage))
    return float('%.3g' % (sum(MEASURED[stage][0] for stage in near[:around]) / around))


ALWAYS_WON = 10050      # the server counts this stage as won in any case


def waves(entry, now, turn, leaders, people, is_last):
    """The waves of a campaign stage."""
    first, last = entry * 100 + 110, entry * 100 + 120
    if entry == 10010:
        return [group(first, 1, [None, '賴皮', None, None, '賴皮'], .1, rank=EQUAL),
                group(last, 1, [None, '賴皮', None, None, '赤焰'], .12, rank=EQUAL)]
    if entry == ALWAYS_WON:
        return [group(first, 6, [None, '赤焰', None, '賴皮', None, '賴皮'], 1.2, boss='赤焰')]
    if entry < 11000:       # the first chapter: little damage, but enough health for the tutorial
        return [group(last, now, team(leaders, people, 3, turn), .15, rank=EQUAL)]
    leader = id_of(leaders[0])
    rise, measured = STRENGTH(now) * (1.08 if is_last else 1), measured_factor(entry)
    if leader in RARE:
        rise *= .7          # rare heroes are stronger than monsters
    vanguard = team(other_members(people, 1, turn, leaders), people, max(2, wave_size(now) - 2), turn, leaders)
    return [group(first, now, vanguard, rise * .8, measured=measured),
            group(last, now, team(leaders, people, wave_size(now), turn + 1, vanguard), rise,
                  boss=leaders[0] if is_last or leader in LARGE else None, measured=measured)]


def campaign_stages():
    """Rows of `stage_info` for the campaign."""
    last = 0
    for number, chapter in enumerate(CHAPTERS, 1):
        for idx, (title, text, leaders) in enumerate(map(Row.values, chapter.stages), 1):
            entry, is_last = chapter.id + 10 * idx, idx == len(chapter.stages)
            now = LEVELS[entry]
            groups = waves(entry, now, idx, leaders, chapter.people, is_last)
            yield stage(entry, name=add_text(title), description=add_text(text), idx=idx, catalog=NORMAL,
                        last_stage=last, chapter=chapter.id, unlock_level=max(1, round(now) - 4), energy=ENERGY,
                        gold=round(1200 + 220 * now + 6 * now ** 1.6), player_xp=experience(now),
                        unit_xp=round(min(30 + 14 * now, 60 + 2 * now)), visible_drops=1000000 + entry,
                        first_drop=40010050 if entry == 10050 else entry,        # that drop has other contents
                        group=padded(groups), hero_icon=id_of(leaders[0]),
                        fight_bg=background(number), fight_bg_type=1, default_music=BIG if is_last else BATTLE,
                        story=stories.stage(entry, '%d-%d' % (chapter.id, idx), len(groups), background(number)),
                        ability=recommended_power(entry, groups), is_story=int(entry in STORIES))
            last = entry


def recommended_power(entry, groups):
    """The measured power; without a measurement that of the strongest wave."""
    return MEASURED[entry][1] if entry in MEASURED else max(rounded(GROUPS[g].ability) for g in groups)


def with_rising_power(stages):
    """The stages with a recommended power that never falls: those that need less than one before share an average."""
    stages, runs = list(stages), []
    for stage in stages:
        runs.append([stage.ability])
        while len(runs) > 1 and mean(runs[-2]) > mean(runs[-1]):
            runs[-2:] = [runs[-2] + runs[-1]]
    powers = [rounded(mean(run)) for run in runs for _ in run]
    return [Row(**stage | {'ability': power}) for stage, power in zip(stages, powers)]


def dream_stages():
    """Each chapter is the dream of one hero, who is the boss of its last stage."""
    last = 0
    for k, dream in enumerate(DREAMS, 1):
        dreamer = dream.dreamer
        enemies = 13 + 37 * (k - 1) / 29
        chapter, level = 109000 + 1000 * k, round(enemies)      # so a new chapter can be won as soon as it opens
        below = CHAPTERS[(k - 1) % 19]          # whose monsters appear in the dream
        people = below.people
        for idx, title in enumerate(dream.stages.split(', '), 1):
            entry, boss = (100 + k) * 10000 + 10 * idx, idx == 6
            now = enemies + .35 * idx
            leaders = [dreamer if boss or idx == 3 else people[0]]
            vanguard = team(other_members(people, 1, idx, leaders), people, max(2, wave_size(now) - 2), idx, leaders)
            measured = measured_factor(entry)
            groups = [group(entry * 100 + 110, now, vanguard, STRENGTH(now) * .85, measured=measured),
                      group(entry * 100 + 120, now, team(leaders, people, wave_size(now), idx + 2, vanguard),
                            STRENGTH(now) * (1.1 if boss else 1), boss=dreamer if boss else None, measured=measured)]
            # The stage of the road that must be won before
            relation = 10010 if k > 19 else below.id + 10 * min(idx, len(below.stages))
            is_end = (k, idx) == (30, 6)        # the last stage of the last dream
            yield stage(entry, name=set_text(9500702, title) if is_end else add_text(title),
                        description=add_text('聲音從枕頭底下傳來，東西都大了一號。'), idx=idx, catalog=10, move_type=1,
                        last_stage=last, relation_stage=relation, chapter=chapter, unlock_level=level, energy=8,
                        maxcount=5, gold=round(2000 + 300 * now),
                        player_xp=100 if is_end else round(8 * (8 + .25 * now) * .6), unit_xp=round(60 + 3 * now),
                        visible_drops=1030000 + entry, first_drop=(30000 if is_end else 40000000) + entry,
                        group=padded(groups), hero_icon=id_of(dreamer), fight_bg=100029, fight_bg_type=1,
                        default_music='Combat_Dream',
                        story=stories.stage(entry, 'dream-%d' % chapter, 2) if idx == 1 else (0, 0),
                        ability=recommended_power(entry, groups))
            last = entry


# Backgrounds of other modes: stage, background, how it is drawn, music
PLACES = [(10, 100018, 1, BATTLE),
          (11, 100016, 1, BATTLE),
          (12, 100002, 1, 'BGM_Battle_Raid'),
          (13, 100006, 1, 'BGM_Battle_Raid'),
          (14, 100010, 1, 'BGM_Battle_Raid'),
          (15, 100016, 1, 'BGM_Battle_Raid'),
          (16, 100001, 1, 'Combat_Arena'),
          (17, 100001, 1, 'Combat_Arena'),
          (18, 100004, 1, BATTLE),
          (19, 100008, 1, BIG),
          (20, 100007, 1, BATTLE),
          (21, 100003, 1, BATTLE)]
# The team of a hero whom players try
FRIENDS = [HERO_OF[name].id for name in ('磐岳', '緋燈', '斗翁', '當歸', '霜華')]


def other_stages():
    """Backgrounds of other modes, fights in which players try a hero, and the first fight of the tutorial."""
    def place(entry, chapter, background, drawn, music, groups=(), hero=0, name=0, scene=0):
        return stage(entry, name=name, idx=1, catalog=NORMAL, move_type=1, chapter=chapter, unlock_level=1,
                     group=padded(groups), hero_icon=hero, fight_bg=background, fight_bg_type=drawn,
                     default_music=music, story=(0, scene))
    for entry, background, drawn, music in PLACES:
        yield place(entry, entry, background, drawn, music)
    for chapter in range(1, 15):
        yield place(100 + chapter, 100 + chapter, 10, 1 if chapter == 4 else 0, BATTLE)
    yield place(301, 0, 100005, 1, BATTLE)
    names = dict(zip(column('hero_info', 'entry'), column('hero_info', 'name')))
    for entry, hero in [(row.stage, HERO_OF[row.hero].id) for row in read_list('tries')]:
        others = [friend for friend in FRIENDS if friend != hero][:4]
        front = VOCATION[hero] in (1, 2)
        ours = [others[0], hero if front else others[1], None, others[2], others[1] if front else hero, others[3]]
        groups = [group(8000000 + entry * 100 + 1, 60, ours, 1.1, rank=EQUAL, spells=()),
                  group(8000000 + entry * 100 + 2, 58, ['賴皮', '苔巨人', '滾桶豬', '燭娘', '小燈妖', '蹦菇'], 1,
                        boss='苔巨人')]
        yield place(entry, 0, 100003, 1, BIG, groups, hero, names[hero])
    # The first fight of the tutorial
    ours = group(100001, 20, [1031, '晨叔', 4011, 2091, 3041, 3071], rank=EQUAL, spells=())
    theirs = group(100004, 21, ['賴皮', '赤焰', '賴皮', '棉婆婆', '信影', '小燈妖'], rank=EQUAL, star='赤焰')
    yield place(1000, 0, 100031, 1, BIG, [ours, 0, 0, theirs], 7061, name=names[7061], scene=stories.OPENING)


def chapters():
    for k in [*range(10, 22), *range(101, 115)]:
        yield Row(entry=k, idx=1, catalog=k, star_req=[0, 0, 0], award=[0, 0, 0])
    for k, chapter in enumerate(CHAPTERS, 1):
        stars = [3, 9, 15] if k == 1 else [n * (6 if k <= 6 else len(chapter.stages)) for n in (1, 2, 3)]
        yield Row(entry=chapter.id, name=str(set_text(90001 + 10 * k, chapter.name)), idx=k, catalog=NORMAL,
                  star_req=stars, award=[3200000 + 1000 * k + 10 * n for n in (1, 2, 3)], background=chapter.id,
                  client_show_itemid=chapter.known_for)
    for k, dream in enumerate(DREAMS, 1):
        yield Row(entry=109000 + 1000 * k, name=str(set_text(90301 + 10 * k, dream.dreamer + '的夢')), idx=k,
                  catalog=DREAM, star_req=[6, 12, 18], award=[1200000 + 1000 * k + 10 * n for n in (1, 2, 3)],
                  background=dream.picture, client_show_itemid=3 if k == 30 else HERO_OF[dream.dreamer].id)


DAILY_STAGE_NAMES = '第一層 第二層 第三層 第四層 第五層 第六層 第七層 第八層 第九層 第十層 最裡面'.split()


def daily_levels(opens):
    """The levels of the eleven stages of a daily chapter that opens at this level."""
    rest = [33, 41, 49, 57, 66, 75, 82, 90]
    if opens == 23:
        return [23, 23, 23] + rest
    return [opens] * 3 + [min(100, max(opens, round(opens + (100 - opens) * n / 8))) for n in range(1, 9)]


def daily_stages():
    """Eleven stages for each chapter of lists/daily_chapters.txt."""
    for chapter in read_list('daily_chapters'):
        k = chapter.id - 1000
        for idx, level in enumerate(daily_levels(chapter.level), 1):
            entry = k * 1000 + idx
            # Each chapter has its own range of drops and groups, apart from the first and the eighth
            hidden = {1: 700999 + idx, 8: 703110 + idx}.get(k, 710000 + 100 * k + idx)
            first = {1: 699998 + 2 * idx, 8: 703010 + idx}.get(k, 720000 + 100 * k + idx)
            number = {1: 2370097 + 6 * idx, 8: 2370148 + 6 * idx}.get(k, 2371000 + 100 * k + idx)
            people = ['賴皮', '蹦菇', '滾桶豬', '瓜頭', '樁公']
            group(number, level, team([chapter.keeper], people, wave_size(level), idx + k), STRENGTH(level) * .8,
                  boss=chapter.keeper)
            yield Row(entry=entry, name=set_text(4000000 + idx, DAILY_STAGE_NAMES[idx - 1]), idx=idx, catalog=idx,
                      chapter=chapter.id, pre_stage_need=entry - 1 if idx > 1 else 0, unlock_level=level,
                      invisible_drops=hidden, first_drop=first, npc_group=number, hero_icon=k)


TEAM_STAGE_NAMES = ['三人三影', '一起推車', '別跟丟', '你先我後', '橋那邊見', '分一半', '換手', '三盞燈', '繩子夠長', '背對背',
                    '輪流睡', '同一把傘', '數到三一起', '最後一塊', '腳步聲', '別回頭', '搭個肩', '順路', '三封信', '月亮在左邊',
                    '還有多遠', '歇一會', '快到了', '到了']
# How strong the enemies are by level: three players of the recommended level win most fights
TEAM_STAGE_STRENGTH = curve((26, 1.7), (40, 1.7), (43, 1.55), (50, 1.4), (56, 1.6), (60, 2.1), (84, 2.7))


def team_stages():
    """Three players fight three groups each. The strongest group comes last."""
    levels = [26, 29, 30, 32] + [round(32 + 52 * n / 20) for n in range(1, 21)]
    # Which of the stage's groups stands in each of three lanes, for three turns. None leaves a lane empty
    first_stages = {1: [0, 1, None, 0, 1, 2, None, 1, None], 2: [0, 1, 2] + [None] * 6}
    odd, even = [0, 1, None, 1, 0, 2, 2, 1, None], [0, 1, 2, 1, None, 0, None, 2, 1]
    boss = None
    for k, level in enumerate(levels, 1):
        entry = 209010 + 1000 * k
        place = min(18, 3 + k * 2 // 3)
        chapter = CHAPTERS[place]
        # not the boss of the stage before
        boss = next(stage.leaders[0] for stage in reversed(chapter.stages) if stage.leaders[0] != boss)
        for n in range(3):
            group(entry * 10 + n, level, team([boss if n == 2 else chapter.people[n]], chapter.people, 6, k + n),
                  TEAM_STAGE_STRENGTH(level) + .1 * n, boss=boss if n == 2 else None)
        groups = [0 if n is None else entry * 10 + n for n in first_stages.get(k, odd if k % 2 else even)]
        title = set_text(619011, TEAM_STAGE_NAMES[0]) if k == 1 else add_text(TEAM_STAGE_NAMES[k - 1])
        text = set_text(609762, '路太寬了，一個人走不完。') if k == 1 else add_text('三個人，三條路，一個出口。')
        power = {1: 125000, 2: 208000, 24: 44873000}.get(k) or rounded(208000 * (44873000 / 208000) ** ((k - 2) / 22))
        extra = ['', '', as_json([[entry, 1], [entry, 1]]), as_json([[entry, 1]] * 3)]
        yield Row(entry=entry, name=title, description=text, idx=k, last_stage=entry - 1000 if k > 1 else 0,
                  unlock_level=level, visible_drops=entry, first_drop=entry + 5, drop_=extra, group=groups,
                  hero_icon=3021 if k == 1 else id_of(boss), fight_bg=background(place + 1), fight_bg_type=1,
                  default_music=BIG, ability=power)


def story_events():
    """What happens in the fight of the story 1001: see `proto/table` for the columns."""
    for k in range(1, 4):
        yield Row(entry=10000 + k, story_id=1001, class_=3, node=101, top_sense=100,
                  arg=[k, -50, 200 + 100 * k, 0, 0, 2, 1000, 0])
    for k in range(1, 4):
        yield Row(entry=10003 + k, story_id=1001, class_=2, node=101, top_sense=100, arg=[k, 600, 0, 300, 0, 0, 0, 0])
    for k in range(1, 4):
        yield Row(entry=10006 + k, story_id=1001, node=101, time_begin=1999 + k, top_sense=100,
                  arg=[701000 + k, 7, 10, 0, 0, 1000, 1, 0])
    yield Row(entry=10010, story_id=1001, class_=8, node=101, time_begin=2500, top_sense=100, arg=[0] * 8)


MOVING = read_list('moving')


def with_moving_decorations(stages):
    """Adds the moving decorations to each stage with such a background."""
    grounds = {thing.ground for thing in MOVING}
    if lost := grounds - {stage.fight_bg for stage in stages}:
        raise SystemExit('Something moves on grounds where nobody fights: %s' % sorted(lost))
    return [Row(**stage, scene=stage.fight_bg if stage.fight_bg in grounds else 0) for stage in stages]


def decorations():
    """Objects of the camp, and moving decorations of backgrounds."""
    for entry, thing in enumerate(read_list('camp'), 1):
        yield Row(entry=entry, name=thing.name, location_x=thing.x, location_y=thing.y, scene=1, level=thing.level)
    zoom, height = 1.2, 640         # the scale of backgrounds on the screen, and the height of their pictures
    for entry, thing in enumerate(MOVING, 11):
        yield Row(entry=entry, name=thing.effect, location_x=round(thing.x * zoom),
                  location_y=round((height - thing.y) * zoom), scene=thing.ground, level=thing.layer)


def build():
    table('chapter_info', chapters())
    stages = [*other_stages(), *with_rising_power(campaign_stages())]
    for _, dream in itertools.groupby(dream_stages(), lambda stage: stage.chapter):
        stages += with_rising_power(dream)
    table('stage_info', with_moving_decorations(stages))
    table('stage_info_scene', decorations())
    table('story_stage_info',
          [Row(stage_entry=entry, catalog=kind, arg=[arg]) for entry, (kind, arg) in STORIES.items()])
    table('daily_chapter_info',
          [Row(entry=row.id, name=set_text(row.title, row.name), idx=k, catalog=row.id, unlock_level=row.level,
               open_days='[1,3,5,7]' if row.days == 'odd' else '[2,4,6,7]', max_times=2, background=row.picture)
           for k, row in enumerate(read_list('daily_chapters'), 1)])
    table('daily_stage_info', daily_stages(), by='entry')
    table('teamstage_info', team_stages())
    table('story_info', story_events())
