"""Tables of the battle engine: spells, attributes, formulas."""
import hero_spells
import monster_spells
import power_spells
from attributes import *
from rows import *
from spellbook import EFFECTS, SPELLS


def attributes():
    for row in read_list('fight_attributes'):
        first = 30001 + 10 * row.id
        plain, percent, growth = (first, first + 1 if row.id <= 4 else None, first + 2) if row.shown else (None,) * 3
        names = [plain, percent, plain]
        yield Row(attr_name=row.name, attr_id=row.id, show_value_ratio=row.shown, total_lang=plain or 0, lang=names,
                  base_lang=names, grow_lang=[growth, percent, growth] if row.grows and row.shown else [None] * 3)


# The power of a hero is BODY, raised by RATES: critical hits, blocks and the like. $[20] is the attribute 20
RATES = '$[20]*($[22]+0.5)+0.35*$[21]+($[25]+0.5)*$[23]+0.35*$[24]+$[26]+$[27]+$[38]*0.6667+$[18]*0.002'
BODY = '$[1]*0.45+$[2]*4+$[3]*3+$[4]*0.2'


def formulas():
    """How attributes are computed from their terms: $[1] the value, $[2] a share in ten-thousandths, $[3] a bonus."""
    for number in (1, 2, 3, 4):
        yield Row(entry=number, expression='$[1]*(1+$[2]/10000)+$[3]')
    for number in (*range(10, 19), *range(20, 29), 38):
        yield Row(entry=number, expression='$[0]+$[1]+$[3]')
    yield Row(entry=1000, expression='(%s)*(1+(%s)*1)' % (BODY, RATES))
    yield Row(entry=1001, expression=BODY)
    yield Row(entry=1002, expression='(%s)*1' % RATES)


# (up to this level of the monster, the level of its spells)
SPELL_LEVELS = [(23, 0), (29, 1), (30, 3), (31, 4), (32, 5), (33, 6), (34, 7), (35, 9), (37, 10), (38, 11), (39, 13),
                (41, 14), (42, 16), (43, 17), (44, 18), (46, 20), (47, 22), (48, 23), (50, 24), (51, 26), (56, 27),
                (57, 29), (58, 30), (59, 31), (60, 32), (61, 34), (62, 35), (63, 36), (65, 37), (67, 39), (76, 40),
                (77, 42), (78, 44), (79, 46), (80, 48), (81, 50), (82, 52), (83, 55), (84, 57), (85, 60), (93, 62),
                (94, 63), (95, 67), (96, 72), (97, 77), (98, 83), (99, 88), (150, 94)]


GATE, MINE, SMALL_MINE, BUFF, MONSTERS = 1, 2, 3, 4, 5      # `catalog`


def battlefield_objects():
    """What stands on the three roads of the battlefield. `arg` has the road first."""
    nothing = ['0', '0']
    for k, road in enumerate((1, 0, 1, 0, 2, 1, 2, 1)):         # two gates in a row lead to each other
        yield Row(id=1001 + k, catalog=GATE, img=2, arg=[road, 1002 + k if k % 2 == 0 else 1000 + k], str_arg=nothing)
    # Mines: seconds until they are there again; the points that they bring, and how long that takes
    yield Row(id=1009, catalog=MINE, img=4, arg=[1, 15], str_arg=['30', '5'])
    yield Row(id=1010, catalog=SMALL_MINE, img=5, arg=[0, 15], str_arg=['15', '5'])
    yield Row(id=1011, catalog=SMALL_MINE, img=5, arg=[2, 15], str_arg=['15', '5'])
    for k, road in enumerate((1, 0, 0, 2)):
        yield Row(id=1012 + k, catalog=BUFF, arg=[road, 25], str_arg=nothing)
    yield Row(id=1016, catalog=MONSTERS, arg=[0, 50010], str_arg=['1', '0'])
    yield Row(id=1017, catalog=MONSTERS, arg=[2, 50010], str_arg=nothing)


def build():
    sets = hero_spells.write() + monster_spells.write()
    power_spells.write()
    for rows, what in ((SPELLS, 'spell'), (EFFECTS, 'effect')):
        entries = [row.entry for row in rows]
        assert len(set(entries)) == len(entries), (what, [e for e in entries if entries.count(e) > 1][:5])
    table('spell_info', SPELLS)
    table('spell_initiative_effect', EFFECTS)
    table('hero_spell_info', sets)
    table('spell_team_upgrade', power_spells.song_levels())
    table('spell_passive_effect',
          [Row(entry=3000, spell=3000, attr_class=[14003, 0, 0, 0], attr_value=[24, 0, 0, 0], attr_grow=[6, 0, 0, 0]),
           Row(entry=3011061, spell=301106, attr_class=[HEALTH_EXTRA, DEFENCE_EXTRA, 0, 0], attr_value=[100, 10, 0, 0],
               attr_grow=[10, 1, 0, 0]),
           Row(entry=101001, spell=10100, attr_class=[ATTACK, DEFENCE, 0, 0], attr_value=[0] * 4,
               attr_grow=[40, 40, 0, 0]),
           Row(entry=200011, spell=20001, attr_class=[HEALTH, 0, 0, 0], attr_value=[0] * 4, attr_grow=[900, 0, 0, 0])])
    table('attribute_info', attributes())
    table('expression', formulas())
    table('npc_spell_level',
          [Row(npc_level=level, spell_level=next(value for bound, value in SPELL_LEVELS if level <= bound))
           for level in range(151)])
    table('battle_buff', read_list('battle_buff'))
    table('battle_build', battlefield_objects())
