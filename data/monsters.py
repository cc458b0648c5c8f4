"""Groups of enemies. Other sources call `group` where a row needs enemies."""
import hero_power
from attributes import *
from heroes import SHARE
from people import HEROES, MONSTERS
from power_spells import NO_HEAT
from rows import *

SOLDIER, EQUAL, CAPTAIN, BOSS = 10, 11, 12, 13
# Attack, defence and health of each rank, as shares of those of a hero
SHARES = {SOLDIER: (1.25, .7, .15), EQUAL: (1, 1, 1), CAPTAIN: (1.3, .8, .3), BOSS: (1.5, .9, .75)}
TOUGH_SHARES = (1, .3, .5)        # how much of `tough` attack, defence and health get: mostly attack
MEASURED_SHARES = (.6, .3, 1)        # the same of `measured`: mostly health
NUMBERS = {who.name: who.id for who in MONSTERS + HEROES}
VOCATION = {who.id: who.vocation for who in MONSTERS + HEROES}
FIRST = {hero.id: hero.quality for hero in HEROES}

UNITS = {}          # by what `unit` was asked for
GROUPS = {}         # by entry
ASKED = {}          # arguments of `group` by entry


def id_of(name):
    return name if isinstance(name, int) else NUMBERS[name]


def unit(who, level, rank=SOLDIER, tough=1, entry=None, values=None, energy=0, weight=1, measured=0):
    """The row of a monster. Groups that ask for the same share it."""
    hero, level = id_of(who), max(1, min(150, round(level)))
    tough = float('%.3g' % tough)
    key = entry or (hero, level, rank, tough, weight, measured)
    if key not in UNITS:
        own = (hero_power.rival if measured else hero_power.fighter)(min(level, 100), VOCATION[hero])
        values = values or [own[k] * SHARES[rank][k] * tough ** TOUGH_SHARES[k] * (measured or 1) ** MEASURED_SHARES[k]
                            for k in range(3)]
        rates = min(.2, .002 * level)
        # All other attributes, in the order of FIGHTATTR_CLASS: agility, anger and its limit, critical hits ...
        extra = [1, 0, 1000, rates, rates / 2, 0, rates, rates / 2, 0, 0, 0, 0]
        quality = max(FIRST.get(hero, 3), 2 if level < 20 else 3)
        grade = hero_power.grade(min(level, 100))
        UNITS[key] = Row(entry=entry or 1000001 + len(UNITS), hero_entry=hero,
                         hero_spell=hero - 1 + quality if hero in FIRST else hero, level=level, class_=rank,
                         quality=quality, upgrade=grade, image_zoom_rate=1 if rank < BOSS else 1.15,
                         attr_base=[round(v) for v in values] + extra, spell1_rate=weight, teamanger_init=energy)
    return UNITS[key]


def strength(row):
    attack, defence, health, _, _, _, rate, *_ = row.attr_base
    return hero_power.plain_power(attack, defence, health) * (1 + 2 * rate)


def group(entry, level, places, tough=1, boss=None, name=None, spells=(NO_HEAT,), power=None, numbers=False,
          rank=SOLDIER, star=None, measured=0):
    """Makes a group of up to six monsters, and returns its entry.

    places: names in the order of the places, three in front and three behind; None leaves one empty
    boss: the name of the one who gets the rank BOSS
    numbers: their entries are the group's with the place behind
    star: the only one who casts an ultimate"""
    asked = level, tuple(places), tough, boss, rank, measured
    assert ASKED.setdefault(entry, asked) == asked, ('two teams under one number', entry, asked, ASKED[entry])
    if entry in GROUPS:
        return entry
    rows, places = [], list(places) + [None] * (6 - len(places))
    if '千燈婆' in places and None not in places:       # she needs a free place for the monster that she summons
        places[5 if places[5] != '千燈婆' else 4] = None
    for place, who in enumerate(places, 1):
        leads = who is not None and who == boss
        boss = None if leads else boss          # others of that name are ordinary monsters
        rows.append(who and unit(who, level, BOSS if leads else rank, tough, entry * 10 + place if numbers else None,
                                 weight=float(star in (None, who)), measured=measured))
    return fixed_group(entry, rows, name, spells, power)


def fixed_group(entry, rows, name=None, spells=(NO_HEAT,), power=None):
    assert not spells or NO_HEAT in spells, ('only groups that fight for the player have no such spell', entry)
    known = [row for row in rows if row]
    leader = max(known, key=lambda row: (row['class'], strength(row)))
    if name is None:
        names = dict(zip(column('hero_info', 'entry'), column('hero_info', 'name')))
        name = names[leader.hero_entry]
    GROUPS[entry] = Row(entry=entry, npc=[row.entry if row else 0 for row in rows], name=name,
                        spells='{%s}' % ','.join(map(str, spells)), ability=power or round(sum(map(strength, known))))
    return entry


def fixed_groups():
    """Groups whose entries are fixed."""
    best = unit(3021, 85, CAPTAIN, entry=99991, values=[150000, 150000, 1500000], energy=1000)
    best.update(quality=3, upgrade=9, attr_base=[150000, 150000, 1500000, 1, 1000, 1000] + [.2] * 9)
    people = [unit(hero, 85, entry=100001 + k, values=[37500, 25000, 250000])
              for k, hero in enumerate((1031, 2021, 2071, 3041, 2011, 3071))]
    for row in people:
        quality = FIRST[row.hero_entry]
        row.update(hero_spell=row.hero_entry - 1 + quality, quality=quality, upgrade=9,
                   attr_base=[37500, 25000, 250000, 1, 0, 1000] + [0] * 9)
    small = [unit(name, 12, entry=300021 + n) for name, n in (('賴皮', 0), ('蹦菇', 30), ('瓜頭', 32))]
    fixed_group(8888, [small[0], None, small[1], small[2], None, None], spells=(), power=3551)
    fixed_group(9999, [None, best, None, None, None, None], power=1725000)
    fixed_group(10000, people)
    last = unit(3161, 58, BOSS, entry=9600566)
    last.update(quality=3, upgrade=10, image_zoom_rate=1,
                attr_base=[11944, 4664, 124434, 1, 0, 1000, .2, .1, 0, .1, .1, 0, .4, .4, 0], teamanger_init=50)
    fixed_group(9600560,
                [unit(hero, 58, SOLDIER, .7, entry=9600561 + k)
                 for k, hero in enumerate((2021, 3101, 4401, 3071, 2011))] + [last])


def guild_boss_and_mine_guards():
    """The boss of the guild, and the guards of the mines."""
    for stage, number, good in zip(column('gve_info', 'stage'), column('gve_info', 'npc_group'),
                                   column('gve_info', 'fight_damage_limit')):
        # A good fight takes a twentieth of his health. He deals less damage, so that it lasts long enough.
        attack, defence, _ = hero_power.fighter(min(100, 14 + 2 * stage), VOCATION[2071])
        lion = unit('石墩', 14 + 2 * stage, BOSS, entry=number * 10 + 2, values=[attack * .8, defence, good * 20])
        fixed_group(number, [None, lion, None, None, None, None])
    guards = ['鼴將軍', '苔巨人', '螺絲蝸', '撞山羊', '陶罐兵', '饞箱']
    for entry, number in zip(column('mineral_info', 'entry'), column('mineral_info', 'defence_group')):
        if number in GROUPS:
            continue
        room, spot = divmod(entry, 100)
        k = (room + spot) % 6
        group(number, 34 + 7 * (room - 350) + spot % 10,
              [guards[k], guards[(k + 1) % 6], guards[k - 1], guards[k - 2], None, guards[k - 3]], .75,
              boss=guards[(k + 1) % 6])


MONSTERS_ON_ROAD = 5        # a `catalog` of battle_build


def battlefield_monsters():
    """The monsters of the battlefield."""
    for (_, number), kind in zip(column('battle_build', 'arg'), column('battle_build', 'catalog')):
        if kind == MONSTERS_ON_ROAD:
            group(number, 34, [None, '滾桶豬', None, '滾桶豬', None, '滾桶豬'], .8, boss='滾桶豬')


def build():
    fixed_groups()
    battlefield_monsters()
    guild_boss_and_mine_guards()
    table('npc_info', UNITS.values(), by='entry')
    table('npc_group_info', GROUPS.values(), by='entry')
    table('robot_level_ability',
          [Row(level=1, min_ability=75, max_ability=125, attr_value=[.041] * 4 + [.013] * 2, upgrade=[0] * 6,
               awaken=[0] * 6)])
    table('robot_vacation_info',
          [Row(vacation=vocation, attr_class=[ATTACK, DEFENCE, HEALTH], attr_value=[attack, defence, health],
               base_ability=hero_power.plain_power(attack, defence, health))
           for vocation, (attack, defence, health) in SHARE.items()])
