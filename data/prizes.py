"""Fills the drops that other tables name and nothing has filled yet: prizes of stages, towers and other modes."""
import re

from hero_power import strong_enough
from items import FRAMES, STAR_ITEMS
from people import HEROES, HERO_OF
from rows import *

NORMAL, ELITE = 1, 2
DREAMS = [dream.dreamer for dream in read_list('dreams')]
# First prizes that complete the team, by (chapter, stage): a hero, and the missing wicks of two more
HERO_PRIZES = {(1, 2): ['hero 1031磐岳×1'], **{(2, stage): ['2021鐵伯燈芯×8'] for stage in range(1, 5)},
               (3, 6): ['2011當歸燈芯×10']}
INGOTS = [10200, 10300, 10310, 10320, 10330, 10400, 10410, 10420, 10430, 10440, 10500, 10510, 10520, 10530]
GRITS = {2: 1, 3: 4, 4: 16, 5: 12}      # how many fall at once, by metal: copper, iron, silver, gold
# First prizes of late stages by (chapter, stage): the first artifact, and frames
LATE_PRIZES = {(10, 7): 'artifact 23000舊磨刀石×1',
               **dict(zip([(15, 6), (16, 6), (17, 6), (18, 6), (19, 9), (11, 6), (12, 6), (14, 9)],
                          [(ITEM, frame.item, 1) for frame in FRAMES]))}
# The chapter whose first box has a talent point, when talents open. Others have it in the last box
FIRST_TALENT_CHAPTER = 3
# Chapters of the pagoda whose prize has a talent point
PAGODA_TALENT_CHAPTERS = (2, 4, 6, 8, 10, 12, 13, 14)


def numbers(value):
    """All whole numbers in a text or in nested lists."""
    if isinstance(value, str):
        return [int(n) for n in re.findall(r'\d+', value)]
    if isinstance(value, (list, tuple)):
        return [n for v in value for n in numbers(v)]
    return [int(value or 0)]


def metals_for(level):
    """The ingot that equipment of this level needs, the next one, and the grit."""
    quality = 2 if level < 12 else 3 if level < 35 else 4 if level < 60 else 5
    first = {2: 5, 3: 12, 4: 35, 5: 60}[quality]
    place = 0 if quality == 2 else min(quality, 4, (level - first) // {3: 6, 4: 6, 5: 4}[quality])
    ingot = 10000 + quality * 100 + place * 10
    following = 10000 + (quality + 1) * 100 if place == quality else ingot + 10 if quality > 2 else 10300
    return ingot, min(following, 10540), max(10390, 10090 + quality * 100)


def potion(level):
    """The experience potion for players of this level."""
    return 102 if level < 25 else 103 if level < 55 else 104


def star_item(dream):
    """The star item that heroes need when players are strong enough for this dream."""
    level = strong_enough(dream.ability)
    needed = [item for step in rows_of('hero_star_info') if step.require_level <= level + 1 for item in step.star_item]
    return max(needed, default=STAR_ITEMS[min(3, (dream.unlock_level - 10) // 6)])


def add_drop(number, *prizes):
    """The same as `drop`, but number 0 stands for none."""
    if number:
        drop(number, *prizes)


def add_random_drop(number, *groups):
    if number:
        random_drop(number, *groups)


def campaign():
    chapters = {row.entry: row for row in rows_of('chapter_info')}
    stars = opening_levels()[N['FUNCTION_HERO_STAR_UP']]
    for row in chapters.values():
        # The last two of the three boxes have the item that the chapter is known for
        k = row.idx
        featured = row.client_show_itemid
        talent_box = 0 if k == FIRST_TALENT_CHAPTER else 2
        for box, number in enumerate(numbers(row.award)):
            add_drop(number, ('3鑽石', 20 + 10 * box), ('1金幣', 10000 * k + 10000 * box),
                     *([(featured, 5 + 5 * box)] if featured > 100 and box else [(potion(4 * k), 5 + 5 * box)]),
                     *(['22天賦點×1'] if row.catalog == NORMAL and 3 <= k <= 12 and box == talent_box else []))
    for row in rows_of('stage_info'):
        level, chapter = max(1, row.unlock_level), chapters.get(row.chapter, {})
        ingot, following, grit = metals_for(level)
        if chapter.get('catalog') == ELITE:
            wicks = HERO_OF[DREAMS[(chapter.idx - 1) % len(DREAMS)]].id
            # Advancement stones until heroes need star items; other upgrades from the level that opens them
            add_random_drop(row.visible_drops, (1.0, [(60, wicks, 1), (40, wicks, 2)]), (.5, [(1, '20進階石', 5)]),
                            (.8, [(1, '20進階石', 10)], 1, stars - 1),
                            (.8, [(1, star_item(row), 1)], stars, NO_LIMIT),
                            (.3, [(1, '700突破石', 2)], 38, NO_LIMIT), (.3, [(1, '411覺醒石', 1)], 40, NO_LIMIT),
                            (.3, [(1, 500000 + wicks, 1)], 40, NO_LIMIT))
            add_drop(row.first_drop, '3鑽石×20', (wicks, 5), '451招呼券×1')
        else:
            featured = chapter.get('client_show_itemid', 0)
            also = [(.25, [(1, featured, 1)])] if featured > 100 else []
            # for the equipment of heroes who join later
            metal = ingot // 100 % 10
            lower = [(1, earlier, 2) for earlier in INGOTS if earlier < ingot]
            lower += [(1, 10090 + 100 * earlier, GRITS[earlier]) for earlier in range(3, metal)]
            add_random_drop(row.visible_drops, (.9, [(1, potion(level), 1)]),
                            (.9, [(45, ingot, 2), (20, following, 2), (35, grit, GRITS[metal])]),
                            (.8, [(1, '20進階石', 8)]), *[(.5, lower)] * bool(lower), *also)
            add_drop(row.first_drop, '3鑽石×10', (potion(level), 2),
                     *HERO_PRIZES.get((chapter.get('idx'), row.idx), [(featured, 2)] if featured > 100 else [(451, 1)]),
                     *([LATE_PRIZES[place]] if (place := (chapter.get('idx'), row.idx)) in LATE_PRIZES else []))


def daily_stages():
    gives = {chapter.id: str(chapter.gives) for chapter in read_list('daily_chapters')}
    for row in rows_of('daily_stage_info'):
        things = [int(re.match(r'\d+', name)[0]) for name in gives[row.chapter].split(' ')]
        thing = things[min(len(things) - 1, row.unlock_level // 35)]
        amount = {1: 20000 + 2500 * row.unlock_level}.get(thing, {20: 30, 39: 40}.get(thing, 6) * (row.idx + 3) // 4)
        add_drop(row.invisible_drops, (thing, rounded(amount)))
        add_drop(row.first_drop, (thing, rounded(amount * 2)), '3鑽石×20')


def team_stages():
    for row in rows_of('teamstage_info'):
        k, heroes = row.idx, [hero.id for hero in HEROES if hero.quality == hero.best == 3]
        wicks = heroes[k % len(heroes)]
        add_random_drop(row.visible_drops, (1.0, [(70, wicks, 3), (30, wicks, 6)]),
                        (1.0, [(1, '1金幣', rounded(20000 + 4000 * k))]), (.6, [(1, '20進階石', 10 + k)]))
        add_drop(row.first_drop, (wicks, 10), '3鑽石×50')
    # the card after a won fight
    random_drop(442010, (1.0, [(50, '1金幣', 20000), (30, '20進階石', 5), (15, '3鑽石', 5), (5, '103中藥水', 1)]))


def trials():
    for row in rows_of('trials_info'):
        d = row.difficulty
        things = {1: [(1, 40000 * d * (d + 1) // 2)],
                  2: [(102 + min(2, d // 3), 8 + 2 * d)],
                  3: [(20, 25 * d)],
                  4: [(700, 2 * d), *[(60001 + k, 4 * d) for k in range(4)]]}[row['class']]
        add_drop(row.transform_drop_id, *[(thing, rounded(amount)) for thing, amount in things])
        for number in numbers(row.grade_drop)[1::2]:
            add_drop(number, *[(thing, rounded(amount * 1.5)) for thing, amount in things])


def towers():
    for row in rows_of('tower_progress'):
        floor = row.progress
        box = [(200001 + (floor % 100 == 0), 1)] if floor % 10 == 0 else []
        add_drop(row.first_award, ('1金幣', rounded(10000 + 600 * floor)), ('3鑽石', 5 + 15 * (floor % 10 == 0)),
                 ('40鼓令', 2 + floor // 100), *box)
        add_drop(row.award_info, ('1金幣', rounded(5000 + 300 * floor)), ('200131火種', 1 + floor // 100),
                 ('40鼓令', 1 + floor // 200))
    for row in rows_of('pagoda_chapter_info'):
        k = row.entry
        add_drop(row.award, ('11塔幣', 60 + 20 * k), '3鑽石×30', ('9999精煉石', 2 + k),
                 *(['22天賦點×1'] if k in PAGODA_TALENT_CHAPTERS else []))
        for difficulty, number in enumerate(numbers(row.fight_drop)):
            more = 1 + .25 * difficulty
            add_drop(number, ('11塔幣', round((6 + 2 * k) * more)), ('1金幣', rounded((5000 + 2000 * k) * more)))
        for field, more in (('free_box_drop', 1), ('pay_box_drop', 3)):
            add_random_drop(row[field], (1.0, [(40, '9999精煉石', more), (40, '700突破石', 2 * more), (20, '25升品石', 1)]))
    for row in rows_of('dungeon_progress'):
        step = row.progress
        add_drop(row.award_info, ('212001燈油', 2 + step // 5), ('1金幣', rounded(10000 + 4000 * step)),
                 *(['212002陳年燈油×1, 3鑽石×20'] if row.catalog == 2 else []))


def exploration():
    for row in rows_of('bounty_info'):
        q = row.entry
        add_drop(row.drop, ('21公會幣', 15 * q), ('700突破石', 2 * q), *(['3鑽石×10'] if q == 4 else []))
    breaks = opening_levels()[N['FUNCTION_HERO_BREAK']]
    for row in rows_of('ruin_explorers_name'):
        k = row.id
        add_drop(row.base_drop, ('14遠征幣', 40 + 30 * k), ('450遠行徽章', 2 + k))
        # Gold until stones are of use, since only diamonds would be left
        add_random_drop(row.random_drop, (.5, [(180, '1金幣', 10000), (20, '3鑽石', 5)], 1, breaks - 1),
                        (.5, [(80, '700突破石', 2), *[(15, 60001 + n, 4) for n in range(4)],
                              (40, '411覺醒石', 1), (20, '3鑽石', 5)], breaks, NO_LIMIT))


def talents_and_book():
    for row in rows_of('talent_info'):
        add_drop(row.drop, '3鑽石×50, 20進階石×200')
    for row in rows_of('element_book'):
        for number in numbers(row.award):
            add_drop(number, ('200132晨火種', 2 * row.level), ('3鑽石', 50 * row.level))


def build():
    for add_prizes in (campaign, daily_stages, team_stages, trials, towers, exploration, talents_and_book):
        add_prizes()
