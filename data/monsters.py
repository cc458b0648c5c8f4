"""Who stands on the other side. A row that needs enemies asks for them with `group` where it names them."""
import pace
from people import HEROES, MONSTERS, OTHERS
from rows import *

SOLDIER, EQUAL, CAPTAIN, BOSS = 10, 11, 12, 13
# How much of a hero's attack, defence and health a monster of each rank has when the fight is an even one
SHARES = {SOLDIER: (1.25, .7, .15), EQUAL: (1, 1, 1), CAPTAIN: (1.3, .8, .3), BOSS: (1.5, .9, .75)}
HARDER = (1, .3, .5)        # tougher ones hit harder rather than last longer: how much of it each of the three takes
LONGER = (.6, .3, 1)        # where simulated players have measured them, they last longer instead
BY_NAME = {row[1]: row for row in MONSTERS + OTHERS}
BY_NAME.update({hero[1]: hero for hero in HEROES})
VOCATION = {row[0]: row[3] for row in MONSTERS + OTHERS + HEROES}
FIRST = {hero[0]: hero[4] for hero in HEROES}

UNITS = {}          # what makes a unit -> its row
GROUPS = {}         # entry -> row
ASKED = {}          # entry -> what was asked for under this number


def numbered(name):
    return name if isinstance(name, int) else BY_NAME[name][0]


def unit(who, level, rank=SOLDIER, tough=1.0, entry=None, values=None, energy=0, weight=1.0, measured=0):
    """A monster's row; the same one serves every group that asks for the same."""
    hero, level = numbered(who), max(1, min(150, round(level)))
    tough = float('%.3g' % tough)
    key = entry or (hero, level, rank, tough, weight, measured)
    if key not in UNITS:
        own = (pace.rival if measured else pace.fighter)(min(level, 100), VOCATION[hero])
        values = values or [own[k] * SHARES[rank][k] * tough ** HARDER[k] * (measured or 1) ** LONGER[k] for k in range(3)]
        rates = min(.2, .002 * level)
        extra = [1, 0, 1000, rates, rates / 2, 0, rates, rates / 2, 0, 0, 0, 0]
        quality = max(FIRST.get(hero, 3), 2 if level < 20 else 3)
        grade = pace.grade(min(level, 100))
        UNITS[key] = (entry or 1000001 + len(UNITS), hero, hero - 1 + quality if hero in FIRST else hero, level, rank, quality, grade, 1.0 if rank < BOSS else 1.15,
                      [float(round(v)) for v in values] + [float(v) for v in extra], weight, energy)
    return UNITS[key]


def strength(row):
    attack, defence, health = row[8][:3]
    return (health * .45 + attack * 4 + defence * 3) * (1 + 2 * row[8][6])


def group(entry, level, places, tough=1.0, boss=None, name=None, spells=(), power=None, numbers=False, rank=SOLDIER, star=None, measured=0):
    """Up to six by place, three in front and three behind; None leaves a place empty. Who is the boss is one of their names.
    `numbers` gives them entries beside the group's. Where there is a star, nobody else casts an ultimate."""
    asked = level, tuple(places), tough, boss, rank, measured
    assert ASKED.setdefault(entry, asked) == asked, ('two teams under one number', entry, asked, ASKED[entry])
    if entry in GROUPS:
        return entry
    rows, places = [], list(places) + [None] * (6 - len(places))
    if '千燈婆' in places and None not in places:       # she needs room for whom she calls
        places[5 if places[5] != '千燈婆' else 4] = None
    for place, who in enumerate(places, 1):
        leads = who is not None and who == boss
        boss = None if leads else boss
        rows.append(who and unit(who, level, BOSS if leads else rank, tough, entry * 10 + place if numbers else None, weight=float(star in (None, who)), measured=measured))
    return fixed_group(entry, rows, name, spells, power)


def fixed_group(entry, rows, name=None, spells=(), power=None):
    known = [row for row in rows if row]
    leader = max(known, key=lambda row: (row[4], strength(row)))
    if name is None:
        names = dict(zip(column('hero_info', 'entry'), column('hero_info', 'name')))
        name = names[leader[1]]
    GROUPS[entry] = (entry, [row[0] if row else 0 for row in rows], name, '', '{%s}' % ','.join(map(str, spells)), power or round(sum(map(strength, known))))
    return entry


def given():
    """Teams whose numbers are known elsewhere."""
    best = unit(3021, 85, CAPTAIN, entry=99991, values=[150000, 150000, 1500000], energy=1000)
    UNITS[99991] = best[:5] + (3, 9) + best[7:8] + ([150000.0, 150000.0, 1500000.0, 1.0, 1000.0, 1000.0] + [.2] * 9,) + best[9:]
    people = [unit(hero, 85, entry=100001 + k, values=[37500, 25000, 250000]) for k, hero in enumerate((1031, 2021, 2071, 3041, 2011, 3071))]
    for row in people:
        UNITS[row[0]] = row[:2] + (row[1] - 1 + FIRST[row[1]],) + row[3:5] + (FIRST[row[1]], 9) + row[7:8] + ([37500.0, 25000.0, 250000.0, 1.0, 0.0, 1000.0] + [0.0] * 9,) + row[9:]
    small = [unit(name, 12, entry=300021 + n) for name, n in (('賴皮', 0), ('蹦菇', 30), ('瓜頭', 32))]
    fixed_group(8888, [small[0], None, small[1], small[2], None, None], power=3551)
    fixed_group(9999, [None, UNITS[99991], None, None, None, None], power=1725000)
    fixed_group(10000, [UNITS[100001 + k] for k in range(6)])
    last = unit(3161, 58, BOSS, entry=9600566)
    UNITS[9600566] = last[:5] + (3, 10, 1.0, [11944.0, 4664.0, 124434.0, 1.0, 0.0, 1000.0, .2, .1, 0.0, .1, .1, 0.0, .4, .4, 0.0], 1.0, 50)
    fixed_group(9600560, [unit(hero, 58, SOLDIER, .7, entry=9600561 + k) for k, hero in enumerate((2021, 3101, 4401, 3071, 2011))] + [UNITS[9600566]])


def lessons_elsewhere():
    """The guild's lion and the guards of the mines, whose rows stand with their features."""
    for stage, number, good in zip(column('gve_info', 'stage'), column('gve_info', 'npc_group'), column('gve_info', 'fight_damage_limit')):
        # One good fight takes a twentieth of him; he holds back, so that it lasts.
        attack, defence, _ = pace.fighter(min(100, 14 + 2 * stage), VOCATION[2071])
        lion = unit('石墩', 14 + 2 * stage, BOSS, entry=number * 10 + 2, values=[attack * .8, defence, good * 20])
        fixed_group(number, [None, lion, None, None, None, None])
    guards = ['鼴將軍', '苔巨人', '螺絲蝸', '撞山羊', '陶罐兵', '饞箱']
    for entry, number in zip(column('mineral_info', 'entry'), column('mineral_info', 'defence_group')):
        if number in GROUPS:
            continue
        room, spot = divmod(entry, 100)
        k = (room + spot) % 6
        group(number, 34 + 7 * (room - 350) + spot % 10, [guards[k], guards[(k + 1) % 6], guards[k - 1], guards[k - 2], None, guards[k - 3]], .75, boss=guards[(k + 1) % 6])


def wild():
    """Those who live on the battlefield."""
    for (_, number), kind in zip(column('battle_build', 'arg'), column('battle_build', 'catalog')):
        if kind == 5:
            group(number, 34, [None, '滾桶豬', None, '滾桶豬', None, '滾桶豬'], .8, boss='滾桶豬')


def build():
    given()
    wild()
    lessons_elsewhere()
    table('npc_info', 'entry hero_entry hero_spell level class quality upgrade image_zoom_rate attr_base spell1_rate teamanger_init', sorted(UNITS.values()))
    table('npc_group_info', 'entry npc name default_music spells ability', sorted(GROUPS.values()))
    table('robot_level_ability', 'level min_ability max_ability attr_value upgrade awaken', [(1, 75, 125, [.041] * 4 + [.013] * 2, [0] * 6, [0] * 6)])
    table('robot_vacation_info', 'vacation attr_class attr_value base_ability', [(1, [2001, 3001, 1001], [30.0, 8.0, 120.0], 198.0), (2, [2001, 3001, 1001], [20.0, 12.0, 180.0], 197.0), (3, [2001, 3001, 1001], [27.5, 9.0, 135.0], 197.75),
                                                                              (4, [2001, 3001, 1001], [25.0, 10.0, 150.0], 197.5), (5, [2001, 3001, 1001], [22.5, 11.0, 165.0], 197.25)])
