"""Where each thing comes from: read from everything that falls and is sold, so that "where to get it" never leads astray."""
import collections

from items import GEM_STONES
from prizes import numbers, rows_of
from rows import *

NORMAL, DREAM = 1, 2
SHOWN = 4           # ways that a thing names
POOLS = 160         # the first drops belong to the guild's lion; as numbers they also stand for ranks and marks
# Who needs something goes first where it comes daily and to everybody, then to the stores; what opens for some days comes last
ORDER = [550, 551, 552, 553, 401, 905, 400, 651, 942, 1003, 504, 940, 941, 501, 502, 750, 751, 500, 700, 703, 28, 22, 302, 303, 306, 308, 305, 312, 310, 506, 1008, 650, 652, 26, 11, 7, 450, 952, 301, 702, 458, 505, 208, 209, 16, 2]


def triples(text):
    """category,thing,amount;... or [[category, thing, amount], ...]"""
    found = numbers(text)
    return set(zip(found[::3], found[1::3]))


class Tables:
    """What falls, what is sold, and for what."""

    def __init__(self):
        groups = collections.defaultdict(set)
        for row in rows_of('drop_base'):
            groups[row['drop_group_id']].add((row['drop_type'], row['item_id']))
        self.falls = collections.defaultdict(set)
        for row in rows_of('drop_group'):
            self.falls[row['drop_id']] |= groups[row['drop_group_id']]
        self.settings = {row['key']: row['value'] for row in rows_of('variables')}
        self.levels = {row['entry']: row['player_level'] for row in rows_of('function')}
        self.stores = collections.defaultdict(set)
        for row in rows_of('store_goods_info'):
            if row['weight'] > 0:
                self.stores[row['store']].add((row['drop_type'], row['item']))
        self.catalog = {row['entry']: row['catalog'] for row in rows_of('chapter_info')}

    def drops(self, name, *columns, only=lambda row: True):
        """Everything that the drops in these columns hold."""
        numbered = (n for row in rows_of(name) if only(row) for column in columns for n in numbers(row[column]))
        return set().union(*(self.falls[n] for n in numbered if n > POOLS and n in self.falls))

    def named(self, *settings):
        return set().union(*(self.falls[n] for key in settings for n in numbers(self.settings[key]) if n > POOLS and n in self.falls))

    def prizes(self, name, column):
        return set().union(*(triples(row[column]) for row in rows_of(name)))

    def store(self, *names):
        return set().union(*(self.stores[N[name]] for name in names))


def things(*entries):
    return {(ITEM, entry) for entry in entries}


def ways(t):
    """(function, detail) of "where to get it" -> what that place gives."""
    road = lambda row: t.catalog.get(row['chapter']) == NORMAL and row['energy'] > 0
    dream = lambda row: t.catalog.get(row['chapter']) == DREAM
    trial = lambda kind: t.drops('trials_info', 'grade_drop', only=lambda row: row['class'] == kind)
    arena = t.drops('arena_rank_award', 'drop_id') | t.named('ARENA_DAILY_AWARDS') | things(10)
    journey = t.drops('stage_info', 'visible_drops', 'first_drop', only=road) | t.drops('chapter_info', 'award', only=lambda row: row['catalog'] == NORMAL) | things(1)
    sleep = t.drops('stage_info', 'visible_drops', 'first_drop', only=dream) | t.drops('chapter_info', 'award', only=lambda row: row['catalog'] == DREAM)
    together = t.drops('teamstage_info', 'visible_drops', 'first_drop')
    tree = t.prizes('dipper_chest_info', 'prize') | {pair for row in rows_of('dipper_prize_pool_info') for pair in zip(numbers(row['prizes'])[::5], numbers(row['prizes'])[1::5])} | things(15)
    lion = t.drops('gve_info', 'clear_award') | {(ITEM, row['item']) for row in rows_of('gve_pool_info')} | t.falls[442002]
    relics = t.drops('relic_task_info', 'drop') | t.falls[442001] | {(ITEM, piece) for row in rows_of('artifact_info') for piece in row['item'] if piece}
    mines = t.prizes('mineral_info', 'mineral_award') | t.drops('mineral_info', 'fight_award') | things(8888)
    sweets = things(*range(2301, 2308))
    gems = things(*(stone for stones in GEM_STONES for stone in stones)) & t.store('STORE_BOT_ENTRY')
    return {
        (2, 0): things(4), (7, 0): things(18), (11, 0): t.drops('gacha_group', 'drop_id', only=lambda row: row['gacha_group'] in (1, 2, 3, 4, 11, 12, 13, 41)) | {(ITEM, who) for kind, who in t.drops('gacha_group', 'drop_id') if kind == HERO} | things(18),
        (16, 99999): t.drops('carnival_info', 'drops') | t.named('CARNIVAL_PROGRESS_PRIZE', 'CARNIVAL_TASK_PRIZE'),
        (22, 0): t.drops('gacha_group', 'drop_id', only=lambda row: 5 <= row['gacha_group'] <= 9) | t.store('STORE_AWAKEN_ENTRY'), (26, 0): tree,
        (208, 0): t.drops('timed_hero_info', 'single_drop', 'least_drop', only=lambda row: row['typ'] == 0) | t.drops('global_timed_hero_info', 'single_drop', 'least_drop'), (209, 0): t.drops('timed_hero_info', 'single_drop', 'least_drop', only=lambda row: row['typ'] == 1),
        (301, 0): {(row['category'], row['item_id']) for row in rows_of('mall_goods_info')},
        (302, 0): t.store('STORE_JIANG_HUN_ENTRY'), (303, 0): t.store('STORE_SHEN_HUN_ENTRY'), (305, 0): gems, (306, 0): t.store('STORE_GUILD_HALF_PRICE_ENTRY'),
        (308, 0): t.store('STORE_BOT_ENTRY') - gems, (310, 0): t.store('STORE_MI_JING_REWARD_ENTRY'), (312, 0): t.store('STORE_DRAGON_SPIRIT_ENTRY'),
        (400, 0): journey, (401, 0): sleep, (450, 0): things(1) | t.named('BUY_GOLD_PROGRESS_BOX'), (458, 0): t.drops('honor_signin_info', 'weekly_desc') | t.drops('honor_signin_drop', 'drop_str'),
        (500, 0): arena, (500, 1): t.store('STORE_ARENA_ENTRY', 'STORE_JING_JI_CHANG_REWARD_ENTRY'), (500, 2): t.named('ARENA_SCORE_AWARDS'),
        (501, 0): t.drops('explore_drop_info', 'drop_id') | t.falls[440010] | sweets | things(13, 200132), (501, 1): t.store('STORE_MI_JING_REWARD_ENTRY'),
        (502, 0): relics, (504, 0): t.drops('pagoda_chapter_info', 'award', 'fight_drop'), (504, 1): t.drops('pagoda_chapter_info', 'free_box_drop', 'pay_box_drop') | {(ITEM, row['item_entry']) for row in rows_of('pagoda_box_info')},
        (504, 2): t.store('STORE_QUENMARO_REWARD_ENTRY'), (505, 0): t.named('MATCH_GROUP_RANK_PRIZE', 'MATCH_PLAYOFF_RANK_PRIZE'), (506, 0): things(309401, 411), (506, 1): t.store('STORE_TOPFIGHT_ENTRY'),
        (550, 0): trial(1), (551, 0): trial(2), (552, 0): trial(3), (553, 0): trial(4),
        (650, 0): together, (651, 0): {(ITEM, row['item']) for row in rows_of('transport_goods_info')} | t.named('FAME_LETTER_DROP'), (652, 0): t.drops('realtime_win_award', 'drop') | t.drops('realtime_info', 'daily_award', 'grade_award'),
        (700, 0): t.drops('guild_level_info', 'donate_progress_award') | things(16, 21), (702, 0): things(21, 37), (703, 0): lion, (750, 0): mines, (751, 0): mines,
        (905, 0): t.drops('daily_stage_info', 'invisible_drops', 'first_drop'), (940, 0): t.drops('tower_progress', 'first_award', 'award_info'), (940, 1): t.store('STORE_TOWER_ENTRY'),
        (941, 0): t.drops('dungeon_progress', 'award_info') | t.falls[1150000] | t.store('STORE_DUNGEON_ENTRY'), (942, 0): t.drops('ruin_explorers_name', 'base_drop', 'random_drop'),
        (952, 0): things(200131, 200132, 39, 26100) | sweets, (1003, 0): t.drops('bounty_info', 'drop') | t.named('FAME_LETTER_DROP'),
        (1008, 0): things(17), (1008, 1): t.store('STORE_HALVANE_ENTRY'), (28, 0): t.named('ASTROLOGY_DROP'),
    }


def build():
    """Ways whose screens are there come first. What is made of something else comes from where that does."""
    places = ways(Tables())
    told = {(function, detail[0]) for function, detail in zip(column('access_config', 'functionId'), column('access_config', 'arg'))}
    assert set(places) <= told, set(places) - told
    made_of = {row['item_id']: row['material'][0] for row in rows_of('item_compose')}

    def best(entry):
        found = sorted((place for place, gives in places.items() if (ITEM, entry) in gives), key=lambda place: (place[0] not in DOORS, ORDER.index(place[0]), place[1]))
        once = {function: (function, detail) for function, detail in reversed(found)}       # one way to each function
        return [place for place in found if once[place[0]] == place][:SHOWN] or (best(made_of[entry]) if entry in made_of else [])

    columns, rows = TABLES['item_info']
    at = columns.index('access')
    for n, row in enumerate(rows):
        found = best(row[0])
        rows[n] = row[:at] + (array(found) if found else '0',) + row[at + 1:]
