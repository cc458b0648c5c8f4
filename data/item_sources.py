"""Where players can get each item, computed from all drops and stores."""
import collections

from items import GEM_STONES
from prizes import numbers
from rows import *

NORMAL, DREAM = 1, 2
SHOWN = 4           # ways that an item shows
POOLS = 160         # lower drop numbers are prize pools of the guild's boss, and could also be ranks
# Functions in the order in which ways are shown: daily ones, stores, limited ones
ORDER = [N.get(name) or int(name) for name in '''
    FUNCTION_GOLD_TRAIN FUNCTION_MEDICAMENT_TRAIN FUNCTION_FEMAL_TRAIN FUNCTION_MAN_TRAIN FUNCTION_ELITE
    FUNCTION_RESOURCE FUNCTION_GATES FUNCTION_TRANSPORT FUNCTION_BOT FUNCTION_BOUNTY FUNCTION_PAGODA
    FUNCTION_TOWER FUNCTION_DUNGEON FUNCTION_EXPLORE_PALACE FUNCTION_ROB_HOLY_PALACE FUNCTION_MINE_NORMAL
    FUNCTION_ARENA FUNCTION_GUILD_HALL FUNCTION_GUILD_GVE FUNCTION_ASTROLOGY FUNCTION_FESTIVAL FUNCTION_AWAKEN_BOX
    FUNCTION_SOUL_SHOP FUNCTION_STAR_SHOP FUNCTION_GUILD_STORE FUNCTION_BOT_SHOP FUNCTION_GEM_SHOP
    FUNCTION_DRAGON_CRYSTAL_SHOP FUNCTION_TOP_FIGHT FUNCTION_HALVANE FUNCTION_TEAM
    FUNCTION_LADDER_PVP FUNCTION_WISH FUNCTION_CARD FUNCTION_REBIRTH FUNCTION_GOLD_GIVE FUNCTION_ANGLE
    FUNCTION_VIP_STORE FUNCTION_GUILD_GVG FUNCTION_HONOR_SIGNIN FUNCTION_MELEE FUNCTION_LIMIT_HERO
    FUNCTION_LIMIT_TIME_GOD FUNCTION_LIMIT_DRAGON_CRYSTAL FUNCTION_CARNIVAL FUNCTION_BAG'''.split()]
# Draws of a few days, in which each hero comes only every few months
SELDOM = [N[name] for name in ('FUNCTION_LIMIT_HERO', 'FUNCTION_LIMIT_TIME_GOD', 'FUNCTION_LIMIT_DRAGON_CRYSTAL')]


def triples(text):
    """{(category, item)} in "20,3,50;..." or [[20, 3, 50], ...]."""
    found = numbers(text)
    return set(zip(found[::3], found[1::3]))


class Tables:
    """Drops, goods and settings in the finished tables."""

    def __init__(self):
        groups = collections.defaultdict(set)
        for row in rows_of('drop_base'):
            groups[row.drop_group_id].add((row.drop_type, row.item_id))
        self.falls = collections.defaultdict(set)
        for row in rows_of('drop_group'):
            self.falls[row.drop_id] |= groups[row.drop_group_id]
        self.settings = {row.key: row.value for row in rows_of('variables')}
        self.levels = {row.entry: row.player_level for row in rows_of('function')}
        self.stores = collections.defaultdict(set)
        for row in rows_of('store_goods_info'):
            if row.weight > 0:
                self.stores[row.store].add((row.drop_type, row.item))
        self.catalog = {row.entry: row.catalog for row in rows_of('chapter_info')}

    def drops(self, name, *columns, only=lambda row: True):
        """The contents of all drops in these columns."""
        numbered = (n for row in rows_of(name) if only(row) for column in columns for n in numbers(row[column]))
        return set().union(*(self.falls[n] for n in numbered if n > POOLS and n in self.falls))

    def named(self, *settings):
        return set().union(*(self.falls[n] for key in settings for n in numbers(self.settings[key])
                             if n > POOLS and n in self.falls))

    def prizes(self, name, column):
        return set().union(*(triples(row[column]) for row in rows_of(name)))

    def store(self, *names):
        return set().union(*(self.stores[N[name]] for name in names))


def items(*entries):
    return {(ITEM, entry) for entry in entries}


def item_sources(t, once=True):
    """By (function, detail) of lists/where_to_get.txt: everything that one gets there.

    once: also what is over after a player's first fourteen days, or after one box for each chapter."""
    road = lambda row: t.catalog.get(row.chapter) == NORMAL and row.energy > 0
    dream = lambda row: t.catalog.get(row.chapter) == DREAM
    trial = lambda kind: t.drops('trials_info', 'grade_drop', only=lambda row: row['class'] == kind)
    arena = t.drops('arena_rank_award', 'drop_id') | t.named('ARENA_DAILY_AWARDS') | items(10)
    if_once = lambda gives: gives if once else set()
    boxes = lambda kind: if_once(t.drops('chapter_info', 'award', only=lambda row: row.catalog == kind))
    campaign = t.drops('stage_info', 'visible_drops', 'first_drop', only=road) | items(1)
    dreams = t.drops('stage_info', 'visible_drops', 'first_drop', only=dream) | boxes(DREAM) | items(1)
    together = t.drops('teamstage_info', 'visible_drops', 'first_drop')
    # What the pagoda offers at all high levels. The last step of a weight is that of the highest ones
    offers = items(*(row.item_entry for row in rows_of('pagoda_box_info') if json.loads(row.level_weight)[-1][1]))
    # Prizes of the wish tree have five numbers each: category, item, least, most, share
    wishes = [numbers(row.prizes) for row in rows_of('dipper_prize_pool_info')]
    tree = t.prizes('dipper_chest_info', 'prize') | items(15) | {pair for row in wishes
                                                                 for pair in zip(row[::5], row[1::5])}
    boss = t.drops('gve_info', 'clear_award') | {(ITEM, row.item) for row in rows_of('gve_pool_info')} | t.falls[442002]
    pieces = items(*(piece for row in rows_of('artifact_info') for piece in row.item if piece))
    relics = t.drops('relic_task_info', 'drop') | t.falls[442001] | pieces
    # with the oil that players press out of moon ore
    mines = t.prizes('mineral_info', 'mineral_award') | t.drops('mineral_info', 'fight_award') | items(8888, 212001)
    sweets = items(*range(2301, 2308))
    gems = items(*(stone for stones in GEM_STONES for stone in stones)) & t.store('STORE_BOT_ENTRY')
    places = {('FUNCTION_BAG', 0): items(4),
              ('FUNCTION_REBIRTH', 0): items(18),
              ('FUNCTION_CARD', 0): t.drops('gacha_group', 'drop_id',
                                            only=lambda row: row.gacha_group in (1, 2, 3, 4, 11, 12, 13, 41))
              | {(ITEM, who) for kind, who in t.drops('gacha_group', 'drop_id') if kind == HERO} | items(18),
              ('FUNCTION_CARNIVAL', 99999): if_once(t.drops('carnival_info', 'drops')
                                                    | t.named('CARNIVAL_PROGRESS_PRIZE', 'CARNIVAL_TASK_PRIZE')),
              ('FUNCTION_AWAKEN_BOX', 0): t.drops('gacha_group', 'drop_id', only=lambda row: 5 <= row.gacha_group <= 9)
              | t.store('STORE_AWAKEN_ENTRY'),
              ('FUNCTION_FESTIVAL', 0): items(26005),
              ('FUNCTION_WISH', 0): tree,
              ('FUNCTION_LIMIT_HERO', 0): t.drops('timed_hero_info', 'single_drop', 'least_drop',
                                                  only=lambda row: row.typ == 0),
              ('FUNCTION_LIMIT_TIME_GOD', 0): t.drops('global_timed_hero_info', 'single_drop', 'least_drop'),
              ('FUNCTION_LIMIT_DRAGON_CRYSTAL', 0): t.drops('timed_hero_info', 'single_drop', 'least_drop',
                                                            only=lambda row: row.typ == 1),
              ('FUNCTION_VIP_STORE', 0): {(row.category, row.item_id) for row in rows_of('mall_goods_info')},
              ('FUNCTION_SOUL_SHOP', 0): t.store('STORE_JIANG_HUN_ENTRY'),
              ('FUNCTION_STAR_SHOP', 0): t.store('STORE_SHEN_HUN_ENTRY'),
              ('FUNCTION_GEM_SHOP', 0): gems,
              ('FUNCTION_GUILD_STORE', 0): t.store('STORE_GUILD_HALF_PRICE_ENTRY'),
              ('FUNCTION_BOT_SHOP', 0): t.store('STORE_BOT_ENTRY') - gems,
              ('FUNCTION_DRAGON_CRYSTAL_SHOP', 0): t.store('STORE_DRAGON_SPIRIT_ENTRY'),
              ('FUNCTION_GATES', 0): campaign,
              ('FUNCTION_GATES', 1): boxes(NORMAL),
              ('FUNCTION_ELITE', 0): dreams,
              ('FUNCTION_GOLD_GIVE', 0): items(1) | t.named('BUY_GOLD_PROGRESS_BOX'),
              ('FUNCTION_HONOR_SIGNIN', 0): t.drops('honor_signin_info', 'weekly_desc')
              | t.drops('honor_signin_drop', 'drop_str'),
              ('FUNCTION_ARENA', 0): arena,
              ('FUNCTION_ARENA', 1): t.store('STORE_ARENA_ENTRY', 'STORE_JING_JI_CHANG_REWARD_ENTRY'),
              ('FUNCTION_ARENA', 2): t.named('ARENA_SCORE_AWARDS'),
              ('FUNCTION_EXPLORE_PALACE', 0): t.drops('explore_drop_info', 'drop_id') | t.falls[440010] | sweets
              | items(200132),
              ('FUNCTION_EXPLORE_PALACE', 1): t.store('STORE_MI_JING_REWARD_ENTRY'),
              ('FUNCTION_ROB_HOLY_PALACE', 0): relics,
              ('FUNCTION_PAGODA', 0): t.drops('pagoda_chapter_info', 'fight_drop')
              | if_once(t.drops('pagoda_chapter_info', 'award')),
              ('FUNCTION_PAGODA', 1): t.store('STORE_QUENMARO_REWARD_ENTRY'),
              ('FUNCTION_PAGODA', 2): t.drops('pagoda_chapter_info', 'free_box_drop', 'pay_box_drop')
              | offers,
              ('FUNCTION_MELEE', 0): t.named('MATCH_GROUP_RANK_PRIZE', 'MATCH_PLAYOFF_RANK_PRIZE'),
              ('FUNCTION_TOP_FIGHT', 0): items(309401, 411),
              ('FUNCTION_TOP_FIGHT', 1): t.store('STORE_TOPFIGHT_ENTRY'),
              ('FUNCTION_GOLD_TRAIN', 0): trial(1),
              ('FUNCTION_MEDICAMENT_TRAIN', 0): trial(2),
              ('FUNCTION_FEMAL_TRAIN', 0): trial(3),
              ('FUNCTION_MAN_TRAIN', 0): trial(4),
              ('FUNCTION_TEAM', 0): together,
              ('FUNCTION_TRANSPORT', 0): {(ITEM, row.item) for row in rows_of('transport_goods_info')}
              | t.named('FAME_LETTER_DROP'),
              ('FUNCTION_LADDER_PVP', 0): t.drops('realtime_win_award', 'drop')
              | t.drops('realtime_info', 'daily_award', 'grade_award'),
              ('FUNCTION_GUILD_HALL', 0): t.drops('guild_level_info', 'donate_progress_award') | items(16, 21),
              ('FUNCTION_GUILD_GVG', 0): items(21, 37),
              ('FUNCTION_GUILD_GVE', 0): boss,
              ('FUNCTION_MINE_NORMAL', 0): mines,
              ('FUNCTION_RESOURCE', 0): t.drops('daily_stage_info', 'invisible_drops', 'first_drop'),
              ('FUNCTION_TOWER', 0): t.drops('tower_progress', 'first_award', 'award_info'),
              ('FUNCTION_TOWER', 1): t.store('STORE_TOWER_ENTRY'),
              ('FUNCTION_DUNGEON', 0): t.drops('dungeon_progress', 'award_info') | t.falls[1150000],
              ('FUNCTION_DUNGEON', 1): t.store('STORE_DUNGEON_ENTRY'),
              ('FUNCTION_BOT', 0): t.drops('ruin_explorers_name', 'base_drop', 'random_drop'),
              ('FUNCTION_ANGLE', 0): items(200131, 200132, 39) | sweets,
              ('FUNCTION_BOUNTY', 0): t.drops('bounty_info', 'drop') | t.named('FAME_LETTER_DROP'),
              ('FUNCTION_HALVANE', 0): items(17),
              ('FUNCTION_HALVANE', 1): t.store('STORE_HALVANE_ENTRY'),
              ('FUNCTION_ASTROLOGY', 0): t.named('ASTROLOGY_DROP'),}
    return {(N.get(function, function), detail): gives for (function, detail), gives in places.items()}


def build():
    """Fills the column `access` of all items. Composed items show where their material comes from."""
    t = Tables()
    places, lasting = item_sources(t), item_sources(t, once=False)
    told = {(function, detail[0])
            for function, detail in zip(column('access_config', 'functionId'), column('access_config', 'arg'))}
    assert set(places) <= told, set(places) - told
    made_of = {row.item_id: row.material[0] for row in rows_of('item_compose')}

    def best(entry):
        """The ways to an item that it shows: first those that players can open, only one for each function. Those that
        bring it only once are shown if there are no others, or only draws of a few days."""
        giving = lambda places: [place for place, gives in places.items() if (ITEM, entry) in gives]
        is_lasting = any(function not in SELDOM for function, _ in giving(lasting))
        found = sorted(giving(lasting if is_lasting else places),
                       key=lambda place: (place[0] not in DOORS, ORDER.index(place[0]), place[1]))
        first = {function: (function, detail) for function, detail in reversed(found)}
        shown = [place for place in found if first[place[0]] == place][:SHOWN]
        return shown or (best(made_of[entry]) if entry in made_of else [])

    columns, rows = TABLES['item_info']
    at = columns.index('access')
    for n, row in enumerate(rows):
        found = best(row[0])
        rows[n] = row[:at] + (as_json(found) if found else '0',) + row[at + 1:]
