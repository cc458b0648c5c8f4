"""What stages, towers and other places to fight pay: by rules, for every drop that a row names and nobody has filled."""
import re

from items import FRAMES, STAR_ITEMS
from people import HEROES
from rows import *

NORMAL, ELITE = 1, 2
DREAMS = ('鐵伯 石墩 磐岳 當歸 老湯 牧笛 呱爺 匣鳴 蜜兒 蒼嵐 緋燈 汐音 滴答 柳弦 開山 烏啼 騰霞 海棠 柴扉 洪鐘 斗翁 曇香 糯米 翰林 霜華 織星 咚咚 竹馬 青花 煙雨').split()
BY_NAME = {hero[1]: hero[0] for hero in HEROES}
# Chapter and stage whose first win brings somebody: the gatekeeper himself, then all the wicks that the smith needs, and the last ones of whoever takes the
# sixth place, which opens then
JOINING = {(1, 2): [(HERO, BY_NAME['磐岳'], 1)], **{(2, stage): [(BY_NAME['鐵伯'], 8)] for stage in range(1, 5)}, (3, 6): [(BY_NAME['當歸'], 10)]}
INGOTS = [10200, 10300, 10310, 10320, 10330, 10400, 10410, 10420, 10430, 10440, 10500, 10510, 10520, 10530]
# The first thing for a hero's place of an artifact, and frames: late, as each makes everybody stronger
FOUND = {(10, 7): (ARTIFACT, 23000, 1), **dict(zip([(15, 6), (16, 6), (17, 6), (18, 6), (19, 9), (11, 6), (12, 6), (14, 9)], [(ITEM, frame, 1) for frame, *_ in FRAMES]))}
# Whose first box holds a point for the book of talents, so that it can be read as soon as it opens; later chapters keep theirs in the last one
FIRST_PAGE = 3
# Whose chapters of the tower hold a page for the books of talents
LAMPS_WITH_A_PAGE = (2, 4, 6, 8, 10, 12, 13, 14)


def rows_of(name):
    columns, lines = TABLES.get(name, ([], []))
    return [dict(zip(columns, line)) for line in lines]


def numbers(value):
    if isinstance(value, str):
        return [int(n) for n in re.findall(r'\d+', value)]
    if isinstance(value, (list, tuple)):
        return [n for v in value for n in numbers(v)]
    return [int(value or 0)]


def metal(level):
    """The ingot that gear of this level asks for, the one after it, and its grit."""
    quality = 2 if level < 12 else 3 if level < 35 else 4 if level < 60 else 5
    first = {2: 5, 3: 12, 4: 35, 5: 60}[quality]
    place = 0 if quality == 2 else min(quality, 4, (level - first) // {3: 6, 4: 6, 5: 4}[quality])
    ingot = 10000 + quality * 100 + place * 10
    following = 10000 + (quality + 1) * 100 if place == quality else ingot + 10 if quality > 2 else 10300
    return ingot, min(following, 10540), max(10390, 10090 + quality * 100)


def potion(level):
    return 102 if level < 25 else 103 if level < 55 else 104


def star(level):
    return STAR_ITEMS[min(len(STAR_ITEMS) - 1, max(0, (level - 10) // 6))]


def fill(number, *prizes):
    if number:
        drop(number, *prizes)


def chance(number, *groups):
    if number:
        lots(number, *groups)


def campaign():
    chapters = {row['entry']: row for row in rows_of('chapter_info')}
    for row in chapters.values():
        # Three boxes of stars: the first helps to grow, the last holds what the chapter is known for.
        k = row['idx']
        featured = row['client_show_itemid']
        for box, number in enumerate(numbers(row['award'])):
            fill(number, (3, 20 + 10 * box), (1, 10000 * k + 10000 * box), *([(featured, 5 + 5 * box)] if featured > 100 and box else [(potion(4 * k), 5 + 5 * box)]),
                 *([(22, 1)] if row['catalog'] == NORMAL and 3 <= k <= 12 and box == (0 if k == FIRST_PAGE else 2) else []))
    for row in rows_of('stage_info'):
        level, chapter = max(1, row['unlock_level']), chapters.get(row['chapter'], {})
        ingot, following, grit = metal(level)
        if chapter.get('catalog') == ELITE:
            wicks = BY_NAME[DREAMS[(chapter['idx'] - 1) % len(DREAMS)]]
            # Stones for the grades until the stars are near, then these; what awakening and breaking through ask for comes with the player's level.
            chance(row['visible_drops'], (1.0, [(60, wicks, 1), (40, wicks, 2)]), (.5, [(1, 20, 5)]), (.8, [(1, 20, 10)], 1, 43), (.8, [(1, star(level), 1)], 44, 255),
                   (.3, [(1, 700, 2)], 38, 255), (.3, [(1, 411, 1)], 40, 255), (.3, [(1, 500000 + wicks, 1)], 40, 255))
            fill(row['first_drop'], (3, 20), (wicks, 5), (451, 1))
        else:
            featured = chapter.get('client_show_itemid', 0)
            also = [(.25, [(1, featured, 1)])] if featured > 100 else []
            lower = [(1, earlier, 2) for earlier in INGOTS if earlier < ingot]          # for the gear of who joins later
            chance(row['visible_drops'], (.9, [(1, potion(level), 1)]), (.9, [(45, ingot, 2), (20, following, 2), (35, grit, {2: 1, 3: 4, 4: 16, 5: 12}[ingot // 100 % 10])]), (.8, [(1, 20, 8)]),
                   *[(.5, lower)] * bool(lower), *also)
            fill(row['first_drop'], (3, 10), (potion(level), 2), *JOINING.get((chapter.get('idx'), row['idx']), [(featured, 2)] if featured > 100 else [(451, 1)]),
                 *([FOUND[place]] if (place := (chapter.get('idx'), row['idx'])) in FOUND else []))


DAILY = [(1,), (102, 103, 104), (20,), (10390, 10490, 10590), (700,), (9999,), (39,), (200131,)]      # one thing for each daily chapter


def by_day():
    for row in rows_of('daily_stage_info'):
        things = DAILY[(row['chapter'] - 1001) % 8]
        thing = things[min(len(things) - 1, row['unlock_level'] // 35)]
        amount = {1: 20000 + 2500 * row['unlock_level']}.get(thing, {20: 30, 39: 40}.get(thing, 6) * (row['idx'] + 3) // 4)
        fill(row['invisible_drops'], (thing, nice(amount)))
        fill(row['first_drop'], (thing, nice(amount * 2)), (3, 20))


def together():
    for row in rows_of('teamstage_info'):
        k, heroes = row['idx'], [hero for hero in HEROES if hero[4] == 3 and hero[5] == 3]
        wicks = heroes[k % len(heroes)][0]
        chance(row['visible_drops'], (1.0, [(70, wicks, 3), (30, wicks, 6)]), (1.0, [(1, 1, nice(20000 + 4000 * k))]), (.6, [(1, 20, 10 + k)]))
        fill(row['first_drop'], (wicks, 10), (3, 50))
    lots(442010, (1.0, [(50, 1, 20000), (30, 20, 5), (15, 3, 5), (5, 103, 1)]))        # one card after a win


def trials():
    for row in rows_of('trials_info'):
        d = row['difficulty']
        things = {1: [(1, 40000 * d * (d + 1) // 2)], 2: [(102 + min(2, d // 3), 8 + 2 * d)], 3: [(20, 25 * d)], 4: [(60001 + k, 4 * d) for k in range(4)]}[row['class']]
        fill(row['transform_drop_id'], *[(thing, nice(amount)) for thing, amount in things])
        for number in numbers(row['grade_drop'])[1::2]:
            fill(number, *[(thing, nice(amount * 1.5)) for thing, amount in things])


def towers():
    for row in rows_of('tower_progress'):
        floor = row['progress']
        box = [(200001 + (floor % 100 == 0), 1)] if floor % 10 == 0 else []
        fill(row['first_award'], (1, nice(10000 + 600 * floor)), (3, 5 + 15 * (floor % 10 == 0)), (40, 2 + floor // 100), *box)
        fill(row['award_info'], (1, nice(5000 + 300 * floor)), (200131, 1 + floor // 100), (40, 1 + floor // 200))
    for row in rows_of('pagoda_chapter_info'):
        k = row['entry']
        fill(row['award'], (11, 60 + 20 * k), (3, 30), (9999, 2 + k), *([(22, 1)] if k in LAMPS_WITH_A_PAGE else []))
        for difficulty, number in enumerate(numbers(row['fight_drop'])):
            more = 1 + .25 * difficulty
            fill(number, (11, round((6 + 2 * k) * more)), (1, nice((5000 + 2000 * k) * more)))
        for field, more in (('free_box_drop', 1), ('pay_box_drop', 3)):
            chance(row[field], (1.0, [(40, 9999, more), (40, 700, 2 * more), (20, 25, 1)]))
    for row in rows_of('dungeon_progress'):
        step = row['progress']
        fill(row['award_info'], (212001, 2 + step // 5), (1, nice(10000 + 4000 * step)), *([(212002, 1), (3, 20)] if row['catalog'] == 2 else []))


def outside():
    for row in rows_of('explore_drop_info'):
        n = row['entry'] % 40 or 40
        fill(row['drop_id'], (39, nice(20 + 6 * n + row['level'])), *([(200131, 1 + n // 8)] if n % 4 == 0 else [(1, nice(10000 + 1500 * n))]), *([(3, 30)] if n % 10 == 0 else []))
    for row in rows_of('bounty_info'):
        q = row['entry']
        fill(row['drop'], (21, 15 * q), (700, 2 * q), *([(3, 10)] if q == 4 else []))
    for row in rows_of('ruin_explorers_name'):
        k = row['id']
        fill(row['base_drop'], (14, 40 + 30 * k), (450, 2 + k))
        chance(row['random_drop'], (.5, [(80, 700, 2), *[(15, 60001 + n, 4) for n in range(4)], (40, 411, 1), (20, 3, 5)]))


def growing():
    for row in rows_of('talent_info'):
        fill(row['drop'], (3, 50), (20, 200))
    for row in rows_of('element_book'):
        for number in numbers(row['award']):
            fill(number, (200132, 2 * row['level']), (3, 50 * row['level']))


def build():
    for rule in (campaign, by_day, together, trials, towers, outside, growing):
        rule()
