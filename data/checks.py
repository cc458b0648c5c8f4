"""Checks for mistakes of design. `make` fails when `problems` finds one."""
import collections
import json

from campaign import ALWAYS_WON
from hero_power import strong_enough
from prizes import numbers
from rows import *
from spell_texts import false_words
from tasks import function_at
from item_sources import DREAM, NORMAL, Tables, items, triples, item_sources

# Items that players get or use by the server's code, not by a table
GIVEN_BY_RULES = {2: 'with time', 7: 'with time', 12: 'with time', 13: 'with time', 41: 'with time',
                  15: 'the tree grows', 16: 'the guild saves', 19: 'every turn of the wheel', 8888: 'points of mines',
                  45: 'what was paid', 309401: 'by the hour', 17: 'won together', 10: 'won fights', 30: 'diamonds',
                  210: 'activities'}
TAKEN_BY_RULES = {1: 'everywhere', 2: 'stages', 3: 'everywhere', 7: 'relics', 12: 'steps', 13: 'hosts', 15: 'growth',
                  16: 'research', 18: 'other wicks', 20: 'grades', 22: 'books', 25: 'quality', 26: 'diamonds',
                  41: 'mines', 45: 'a sum', 700: 'breakthroughs', 8888: 'a rank', 9999: 'refining', 400021: 'any wick',
                  400022: 'any wick', 410: 'the box', 30: 'a card', 210: 'an egg'}
# Items that no screen shows; players never have them
UNUSED = {5, 6, 12, 48, 203, 400023, 400024, 400025, *range(26011, 26017), *range(210019, 210030)}


def obtainable(t, places):
    """All things that players can get."""
    found = set().union(*places.values(), *t.falls.values(), *t.stores.values())
    for name, field in (('mineral_info', 'mineral_award'), ('mining_ladder', 'award'), ('dipper_chest_info', 'prize'),
                        ('element_sprite', 'destroy_grade_part'), ('element_jewel', 'destroy')):
        found |= t.prizes(name, field)
    for name, field in (('item_compose', 'item_id'), ('checkin_info', 'refer_id'), ('transport_goods_info', 'item'),
                        ('pagoda_box_info', 'item_entry'), ('guild_badge_info', 'item_entry')):
        found |= items(*column(name, field))
    found |= {(row.category, row.item_id) for row in rows_of('mall_goods_info')}
    found |= {(ITEM, piece) for row in rows_of('artifact_info') for piece in row.item if piece}
    found |= triples(t.settings['LUCKEY_TURNTABLE_GIVEBACK_ITEM']) | triples(t.settings['CALL_GIVEBACK_ITEM'])
    return found | items(*GIVEN_BY_RULES)


def usable():
    """All items that something costs, or that can be used."""
    found = set(TAKEN_BY_RULES)
    for name, *columns in (
            ('dragon_soul', 'cost_item_id'), ('dragon_crystal_info', 'compose_item_id'),
            ('dragon_crystal_star_up', 'level_up_item_id', 'star_up_item_id'), ('gacha_info', 'cost_type', 'rep_type'),
            ('equip_upquality_info', 'item'), ('equip_awaken_info', 'item'), ('artifact_info', 'item', 'sub_item'),
            ('hero_upgrade', 'item'), ('hero_star_info', 'star_item'), ('weapon_awaken_info', 'item'),
            ('guild_donate_info', 'cost_item'), ('guild_badge_info', 'item_entry'), ('hero_info', 'item'),
            ('item_compose', 'material'), ('frame_info', 'active_item'), ('spell_team_upgrade', 'cost_item'),
            ('store_info', 'display_res', 'rep_cost_item'), ('store_goods_info', 'price_item')):
        found.update(n for row in rows_of(name) for column in columns for n in numbers(row[column]))
    for name, column in (('dragon_soul_upgrade', 'cost_item'), ('element_sprite', 'up_grade_need'),
                         ('element_sprite_level', 'up_level_need'), ('element_jewel', 'up_need'),
                         ('talent_upgrade_cost', 'cost'), ('tower_buff', 'cost_item')):
        found.update(entry for row in rows_of(name) for _, entry in triples(row[column]))
    # potions, stars, letters, parcels, choices, supplies, gems, what crystals eat
    USED_UP = (2, 5, 7, 30, 31, 32, 50, 52)
    return found | {row.entry for row in rows_of('item_info') if row['class'] in USED_UP}


def first_levels(t, places):
    """The lowest player level at which each item is available."""
    levels = collections.defaultdict(lambda: 999)
    for row in rows_of('stage_info'):
        if row.energy > 0:
            for kind, entry in t.falls[row.visible_drops] | t.falls[row.first_drop]:
                levels[entry] = min(levels[entry], row.unlock_level)
    for (function, _), gives in places.items():
        if function not in (N['FUNCTION_GATES'], N['FUNCTION_ELITE']):      # their stages are counted above
            for _, entry in gives:
                levels[entry] = min(levels[entry], t.levels.get(function, 999))
    for row in rows_of('item_compose'):
        if row.item_id not in levels:
            levels[row.item_id] = max(levels[entry] for entry in row.material if entry)
    return levels


# Tables of upgrades: the function that opens them, their level column, their cost column
GROWTH = {'equip_upquality_info': ('FUNCTION_EQUIP_QUAILITY', 'required_player_level', 'item'),
          'equip_awaken_info': ('FUNCTION_EQUIP_AWAKEN', 'required_player_level', 'item'),
          'weapon_awaken_info': ('FUNCTION_EQUIP_AWAKEN', 'required_player_level', 'item'),
          'hero_upgrade': ('FUNCTION_HERO_EVOLUTION', 'require_level', 'item'),
          'hero_star_info': ('FUNCTION_HERO_STAR_UP', 'require_level', 'star_item'),
          'dragon_soul_upgrade': ('FUNCTION_DRAGON_SOUL', 'require_level', 'cost_item'),
          'talent_upgrade_cost': ('FUNCTION_NEW_TAlENT', '', 'cost'),
          'spell_team_upgrade': ('FUNCTION_TEAM_SPELLS', '', 'cost_item')}

SOON = 2        # levels; a new function comes with the price of its first step


def items_in(value):
    """The items in a list column, or in a text like "20,3,50;20,1,1000"."""
    return {entry for _, entry in triples(value)} if isinstance(value, str) else {entry for entry in value if entry}


FIRST_FIGHTS = {'FUNCTION_GOLD_TRAIN': ('trials_info', lambda row: row['class'] == 1),
                'FUNCTION_MEDICAMENT_TRAIN': ('trials_info', lambda row: row['class'] == 2),
                'FUNCTION_FEMAL_TRAIN': ('trials_info', lambda row: row['class'] == 3),
                'FUNCTION_MAN_TRAIN': ('trials_info', lambda row: row['class'] == 4),
                'FUNCTION_RESOURCE': ('daily_stage_info', lambda row: True),
                'FUNCTION_TEAM': ('teamstage_info', lambda row: True),
                'FUNCTION_ELITE': ('stage_info', lambda row: row.chapter == 110000)}


def places_on_maps():
    """How many stages fit on the map of each chapter."""
    with open(os.path.join(HERE, '../src/app/views/campaign/ChapterGround.cpp'), encoding='utf-8') as file:
        return {int(number): places.count('{')
                for number, places in re.findall(r'\{(\d+), \{(\{.*?\})\}\}', file.read())}


def placeholders():
    """Texts whose number of placeholders isn't that of the arguments in the code."""
    for path in glob.glob(os.path.join(HERE, '../src/app/**/*.cpp'), recursive=True):
        with open(path, encoding='utf-8') as file:
            code = file.read()
        known = [(found.start(), found[1], int(found[2])) for found in re.finditer(r'\b(\w+) = (\d+)\b', code)]
        for call in re.finditer(r'\b(?:text|toast)\((\w+),\s*\{', code):
            number = int(call[1]) if call[1].isdigit() else next((n for at, name, n in reversed(known)
                                                                  if name == call[1] and at < call.start()), None)
            if number not in TEXTS:
                continue
            depth, count, at = 1, 1, call.end()
            while depth and at < len(code):
                depth += (code[at] in '({[') - (code[at] in ')}]')
                count += code[at] == ',' and depth == 1
                at += 1
            asked = max((int(n) for n in re.findall(r'%\{(\d+)\}', TEXTS[number])), default=0)
            if asked != count:
                yield '%s:%d: text %d has room for %d, not %d: %s' % (os.path.relpath(path, os.path.join(HERE, '..')),
                                                                      code.count('\n', 0, call.start()) + 1, number,
                                                                      asked, count, TEXTS[number])


def useless_items(gives, takes, name):
    for entry in sorted(name.keys() - UNUSED):
        if (ITEM, entry) not in gives:
            yield 'nothing gives %d %s' % (entry, name[entry])
        if entry not in takes:
            yield 'nothing takes %d %s' % (entry, name[entry])


def unearned_currencies(gives, name):
    """Stores with a currency that players can't get."""
    for store in column('store_info', 'entry'):
        for money in {n for goods in rows_of('store_goods_info') if goods.store == store
                      for n in numbers(goods.price_item) if n}:
            if (ITEM, money) not in gives:
                yield 'store %d takes %s, which nobody can earn' % (store, name[money])


def hasty_trades(name):
    """Stores that take fewer songs at a time than a level of all team spells costs: who trades whenever he can would
    never have enough."""
    levels = collections.Counter()
    for row in rows_of('spell_team_upgrade'):
        levels.update({(row.level, item): amount for item, amount in zip(row.cost_item, row.cost_value) if item})
    for goods in rows_of('store_goods_info'):
        item, price = goods.price_item[0], goods.price[0]
        needed = max((amount for (_, asked), amount in levels.items() if asked == item), default=0)
        if price <= needed:
            yield 'a store takes %d %s, a level of all team spells %d' % (price, name[item], needed)


def late_prices(t, levels, name):
    """Upgrades that cost an item which is available only much later."""
    for table_name, (function, level, asks) in GROWTH.items():
        opens = t.levels[N[function]]
        asked = {(max(opens, row.get(level, 0)), item) for row in rows_of(table_name) for item in items_in(row[asks])}
        for when, item in sorted(asked):
            if levels[item] > when + SOON:
                yield '%s asks for %s at level %d, which comes from %d on' % (table_name, name[item], when,
                                                                              levels[item])


def outgrown_prizes(t, places, name):
    """Materials that a mode gives although its players have long passed the last upgrade that asks for them."""
    last = {}
    for table_name, (_, level, asks) in GROWTH.items():
        for row in rows_of(table_name):
            for item in items_in(row[asks]):
                last[item] = max(last.get(item, 0), row.get(level, NO_LIMIT))
    useful = {entry for row in rows_of('item_compose') for entry in row.material}
    useful |= {row.entry for row in rows_of('item_info') if row.price}          # can be sold
    for (function, _), gives in places.items():
        for _, item in sorted(gives):
            if item not in useful and t.levels.get(function, 0) > last.get(item, NO_LIMIT):
                yield '%s is of no use after level %d, but function %d, which opens at %d, gives it' % (
                    name[item], last[item], function, t.levels[function])


def late_fights(t):
    for function, (table_name, only) in FIRST_FIGHTS.items():
        first = min(row.unlock_level for row in rows_of(table_name) if only(row))
        if t.levels[N[function]] < first:
            yield '%s opens at level %d, its first fight at %d' % (function, t.levels[N[function]], first)


def full_boxes():
    """Donation boxes that a guild can't reach in a day, even if every member gives the most."""
    given = max(column('guild_donate_info', 'donate_progress'))
    for row in rows_of('guild_level_info'):
        most = given * row.max_member
        for wanted in numbers(row.donate_progress_award)[::2]:
            if wanted > most:
                yield 'a donation box of guild level %d wants %d, its members bring at most %d' % (row.level, wanted,
                                                                                                   most)


def crowded_maps():
    room, stages = places_on_maps(), collections.Counter(column('stage_info', 'chapter'))
    for row in rows_of('chapter_info'):
        if row.name and stages[row.entry] > room.get(row.background, 0):
            yield 'chapter %d has %d stages, its map room for %d; ChapterGround.cpp has the places' % (
                row.entry, stages[row.entry], room.get(row.background, 0))


def out_of_reach(t):
    """Boxes that need more points than a week's fights bring."""
    fights = 7 * int(t.settings['BOUNTY_CHALLENGE_TIMES'])
    for key, most in (('BOUNTY_SCORE_PRIZE', fights * max(column('bounty_info', 'score'))),
                      ('BOUNTY_SS_NUMBER_PRIZE', fights)):
        last = json.loads(t.settings[key])[-1][0]
        if last > most:
            yield '%s asks for %d, a week brings at most %d' % (key, last, most)


def short_chains():
    """Tasks for relics that a daily player finishes within a year."""
    most = collections.Counter()
    for row in rows_of('relic_task_info'):
        most[row.entry] = max(most[row.entry], row.progress)
    for task, a_day in {1: 40, 3: 20, 4: 10}.items():       # attempts, pieces, whole relics
        if most[task] < 365 * a_day:
            yield 'task %d for relics ends at %d, which takes %d days' % (task, most[task], most[task] // a_day)


def early_tasks(t):
    """Tasks that appear before their mode opens."""
    for row in rows_of('task_info'):
        function = function_at(row.where) if row.where != '0' else 0
        if row.player_level < t.levels.get(function, 0):
            yield 'task %d comes at level %d, its mode at %d: %s' % (row.entry, row.player_level, t.levels[function],
                                                                     TEXTS[row.name])


def steps(table_name, groups):
    """Each row with the one before it that has the same values in the columns `groups`."""
    last = {}
    for row in rows_of(table_name):
        group = tuple(row[column] for column in groups.split())
        if group in last:
            yield last[group], row
        last[group] = row


# Tables of upgrades: the columns with all that a hero has from the steps so far, and those of what is upgraded
STRONGER = {'spell_team_upgrade': ('attr_value', 'spell_id'), 'hero_upgrade': ('attr_base attr_grow', 'hero_entry'),
            'hero_star_info': ('attr_value', ''), 'hero_advance_info': ('attr_value', ''),
            'equip_upquality_info': ('attr_base attr_grow', 'position'),
            'equip_refine_normal_info': ('attr_base', 'position'), 'equip_awaken_info': ('attr_base', 'position'),
            'weapon_awaken_info': ('attr_base', 'entry'), 'artifact_refine': ('attr_base', 'artifact_entry'),
            'master_info': ('attr_value', 'class'), 'dragon_soul_upgrade': ('attr_val', 'entry'),
            'dragon_crystal_level_up': ('attr_effect', 'entry'), 'dragon_crystal_star_up': ('attr_base', 'entry'),
            'element_sprite_level': ('attr_value', 'kind quality'), 'element_jewel': ('attr_value', 'kind quality')}


def weaker_steps():
    """Upgrades that make an attribute smaller, or none greater."""
    for table_name, (attributes, groups) in STRONGER.items():
        for before, row in steps(table_name, groups):
            had, has = ([value for column in attributes.split() for value in each[column]] for each in (before, row))
            if had == has or any(value < old for old, value in zip(had, has)):
                yield '%s: %s has attributes %s, the step before %s' % (table_name, [*row.values()][:3], has, had)


def uneven_powers():
    """Stages that recommend less power than the stage before, or twice as much. Each dream begins anew."""
    stages = {row.entry: row for row in rows_of('stage_info')}
    for stage in stages.values():
        before = stages.get(stage.last_stage)
        if before and stage.ability < before.ability and (stage.catalog == NORMAL or stage.chapter == before.chapter):
            yield 'stage %d recommends a power of %d, the stage before %d' % (stage.entry, stage.ability,
                                                                              before.ability)
        if before and stage.ability > 2 * before.ability and stage.entry != ALWAYS_WON:
            yield 'stage %d recommends a power of %d, twice that of the stage before: measure it (README.md)' % (
                stage.entry, stage.ability)


def drop_groups():
    """The groups of each drop: (chance, rows)."""
    rows, drops = collections.defaultdict(list), collections.defaultdict(list)
    for row in rows_of('drop_base'):
        rows[row.drop_group_id].append(row)
    for group in rows_of('drop_group'):
        drops[group.drop_id].append((group.probability, rows[group.drop_group_id]))
    return drops


def late_stars(t, name):
    """Star items that heroes need before players are strong enough for a dream that brings them."""
    levels, needed = collections.defaultdict(lambda: 999), {}
    for row in rows_of('stage_info'):
        for _, entry in t.falls[row.visible_drops] if t.catalog.get(row.chapter) == DREAM else ():
            levels[entry] = min(levels[entry], strong_enough(row.ability))
    for step in rows_of('hero_star_info'):
        for entry in step.star_item:
            needed.setdefault(entry, step.require_level)
    for entry, level in needed.items():
        if levels[entry] > level:
            yield 'heroes need %s from level %d on, dreams bring it from %d on' % (name[entry], level, levels[entry])


def poorer_drops():
    """Drops that bring fewer things from some player level on."""
    for drop_id, groups in drop_groups().items():
        def things(level):
            return round(sum(chance for chance, rows in groups
                             if any(row.min_level <= level <= row.max_level for row in rows)), 3)
        for last in {row.max_level for _, rows in groups for row in rows if row.max_level < NO_LIMIT}:
            if things(last + 1) < things(last):
                yield 'drop %d brings less from level %d on' % (drop_id, last + 1)


# Tables whose prizes rise from row to row: the column with a drop or several, and the columns in which each value has
# its own rows
RISING = {'relic_task_info': ('drop', 'entry'), 'trials_info': ('grade_drop', 'class'),
          'daily_stage_info': ('invisible_drops', 'chapter'), 'explore_drop_info': ('drop_id', 'level'),
          'tower_progress': ('award_info', ''), 'pagoda_chapter_info': ('fight_drop', ''), 'bounty_info': ('drop', ''),
          'ruin_explorers_name': ('base_drop', ''), 'teamstage_info': ('visible_drops', ''),
          'gve_info': ('progress_award', ''), 'guild_level_info': ('donate_progress_award', ''),
          'realtime_info': ('daily_award', ''), 'element_book': ('award', '')}


def average(groups):
    """What a drop with these groups brings to players who can use everything."""
    amounts = collections.Counter()
    for chance, rows in groups:
        rows = [row for row in rows if row.max_level == NO_LIMIT]
        for row in rows:
            amounts[row.drop_type, row.item_id] += chance * row.amount * row.weight / sum(r.weight for r in rows)
    return amounts


def poorer_steps():
    """Steps of a mode that bring less of something than the step before, and nothing else for it."""
    drops = drop_groups()
    for table_name, (field, groups) in RISING.items():
        for rows in steps(table_name, groups):
            # In lists like [[25,101],[50,102]], the drops come after what they are for
            first, each = (1, 2) if str(rows[0][field]).startswith('[') else (0, 1)
            for old, new in zip(*(numbers(row[field])[first::each] for row in rows)):
                had, has = average(drops[old]), average(drops[new])
                if had != has and all(has[thing] <= had[thing] for thing in has):
                    yield '%s: drop %d brings less than %d, the step before' % (table_name, new, old)


def poorer_levels():
    """Player levels at which the same points of exploration bring less than at the level before."""
    drops, rows = drop_groups(), rows_of('explore_drop_info')

    def prizes(level, points):
        return sum((average(drops[row.drop_id]) for row in rows if row.level == level and row.total <= points),
                   collections.Counter())

    levels = sorted({row.level for row in rows})
    for before, level in zip(levels, levels[1:]):
        first = min(row.total for row in rows if row.level == level)        # one fight brings more
        for points in (row.total for row in rows if row.level == before and row.total >= first):
            had, has = prizes(before, points), prizes(level, points)
            if any(has[thing] < had[thing] for thing in had):
                yield 'explore_drop_info: %d points bring less at level %d than before' % (points, level)


GOLD_FOR_A_DIAMOND = 1400      # the least that players ever get for one


def plain_prices():
    """What one piece costs in diamonds where players can always buy it: in the mall, or for gold."""
    prices = {(ITEM, N['ITEM_DIAMOND_ENTRY']): 1, (ITEM, N['ITEM_GOLD_ENTRY']): 1 / GOLD_FOR_A_DIAMOND}
    for row in rows_of('mall_goods_info'):
        prices[row.category, row.item_id] = json.loads(row.item_price)[0][0] / row.item_amount
    points = {N['ITEM_%s_PELLET_ENTRY' % name]: N['ITEM_%s_ENTRY' % name] for name in ('ENERGY', 'VITALITY')}
    for row in rows_of('item_info'):
        if row['class'] == N['EXP_ITEM']:
            prices[ITEM, row.entry] = row.price / GOLD_FOR_A_DIAMOND
        elif row.entry in points:
            prices[ITEM, points[row.entry]] = prices[ITEM, row.entry] / row.arg[0]
    return prices


def offers(t, plain):
    """What is sold for diamonds, or for things with a plain price: (where, price, [(category, number, amount), ...])"""
    def inside(number):
        return [prize[:3] for _, prizes, *_ in DROPS[number] for prize in prizes]

    boxes = {row.entry: inside(row.arg[0]) for row in rows_of('item_info') if row['class'] == N['ITEM_CLASS_PARCEL']}
    for row in rows_of('mall_goods_info'):
        things = boxes.get(row.item_id, [(row.category, row.item_id, row.item_amount)])
        yield 'the mall', json.loads(row.item_price)[0][0], things
    for row in rows_of('store_goods_info'):
        if (ITEM, row.price_item[0]) in plain:
            price = row.price[0] * plain[ITEM, row.price_item[0]]
            yield 'store %d' % row.store, price, [(row.drop_type, row.item, row.amount)]
    for pellets, setting in ('ENERGY', 'BUY_ENERGY_COST'), ('VITALITY', 'BUY_POWER_COST'):
        price = json.loads(t.settings[setting])[0][0]
        yield setting, price, [(ITEM, N['ITEM_%s_PELLET_ENTRY' % pellets], 1)]
    for _, _, *thing, price in json.loads(t.settings['HAPPYBUY_GOODS']):
        yield 'group_buy', price, [thing]
    for row in rows_of('carnival_info'):
        if row.require_type == N['TASK_BARGAIN']:
            yield 'day %d' % row.open_day, row.arg[0], inside(row.drops)
    for row in rows_of('resource_getback_info'):
        things = [(*json.loads(thing), amount) for thing, amount in zip(row.item, row.amount) if thing != '0']
        yield 'what was missed', row.cost_diamond, things


def dear_offers(t, name):
    """Offers that cost more than the same things elsewhere."""
    plain = plain_prices()
    for where, price, things in offers(t, plain):
        if any((category, entry) not in plain for category, entry, _ in things):
            continue
        worth = sum(plain[category, entry] * amount for category, entry, amount in things)
        if price > worth + .01:
            yield '%s asks %g diamonds for %s, which cost %g elsewhere' % (
                where, price, ', '.join('%s×%g' % (name.get(entry, entry), amount) for _, entry, amount in things),
                worth)


def dear_packs():
    """Packs of diamonds that bring fewer for the money than a smaller one."""
    best = {}
    for row in sorted(rows_of('recharge_info'), key=lambda row: row.price):
        rate = (row.amount + row.rebates) / row.price
        if rate < best.get(row.zone, 0):
            yield 'the pack of %d diamonds brings fewer for the money than a smaller one' % row.amount
        best[row.zone] = max(rate, best.get(row.zone, 0))


NAMED_IN = {ITEM: 'item_info', HERO: 'hero_info', ARTIFACT: 'artifact_info', JEWEL: 'element_jewel',
            SPIRIT: 'element_sprite', CRYSTAL: 'dragon_crystal_info'}


def misnamed():
    """Things whose name doesn't belong to their number, like 451邀請函."""
    names = {(category, next(iter(row.values()))): TEXTS[row.name] for category, table_name in NAMED_IN.items()
             for row in rows_of(table_name)}
    for category, number, name in sorted(CALLED):
        known = names.get((category, number))
        if known is None:
            yield 'there is no %d%s' % (number, name)
        elif name and name != known:
            yield '%d%s should be %d%s' % (number, name, number, known)


def empty_promises(t, name):
    """Prizes that a mode shows and never gives, nor anything else of the kind, such as a larger potion."""
    kinds = {row.entry: row['class'] for row in rows_of('item_info')
             if row['class'] in (N['EXP_ITEM'], N['ITEM_CLASS_PARCEL'])}
    ranks = t.drops('arena_rank_award', 'drop_id')
    shown = [('a trial', int(row.award_icon), t.falls[numbers(row.grade_drop)[1]]) for row in rows_of('trials_info')]
    shown += [('the tower', row.client_show_itemid, t.falls[row.first_award]) for row in rows_of('tower_progress')]
    shown += [('the arena', item, ranks) for item in json.loads(t.settings['ARENA_RANK_AWARD_SHOW'])]
    for where, item, gives in shown:
        if item and kinds.get(item, item) not in {kinds.get(entry, entry) for _, entry in gives}:
            yield '%s shows %s and never gives it' % (where, name[item])


def misleading_ways():
    """Ways to get items that are called like another function than the one that they open."""
    names = {row.entry: TEXTS[row.name] for row in rows_of('function')}
    for way in rows_of('access_config'):
        name, title = names.get(way.functionId, ''), TEXTS[way.title]
        if name and len(set(name) & set(title)) < 2:
            yield 'the way to %s opens %s' % (title, name)


def problems():
    yield from misnamed()
    yield from misleading_ways()
    t = Tables()
    name = {row.entry: TEXTS.get(row.name, '') for row in rows_of('item_info')}
    places = item_sources(t)
    gives = obtainable(t, places)
    yield from useless_items(gives, usable(), name)
    yield from unearned_currencies(gives, name)
    yield from hasty_trades(name)
    yield from late_prices(t, first_levels(t, places), name)
    yield from outgrown_prizes(t, places, name)
    yield from late_fights(t)
    yield from empty_promises(t, name)
    yield from crowded_maps()
    yield from full_boxes()
    yield from placeholders()
    yield from out_of_reach(t)
    yield from short_chains()
    yield from early_tasks(t)
    yield from weaker_steps()
    yield from uneven_powers()
    yield from late_stars(t, name)
    yield from poorer_drops()
    yield from poorer_steps()
    yield from poorer_levels()
    yield from dear_offers(t, name)
    yield from dear_packs()
    yield from false_words()
