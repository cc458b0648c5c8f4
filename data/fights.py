"""What the battle engine reads: spells and who has them, attributes, and how values are put together."""
import hero_spells
import monster_spells
import power_spells
from rows import *
from spellbook import EFFECT_COLUMNS, EFFECTS, SPELL_COLUMNS, SPELLS

# identifier, id, how it is shown, whether it grows with the level
ATTRIBUTES = [('MaxHp', 1, 1, 1), ('Attack', 2, 1, 1), ('Defence', 3, 1, 1), ('Agility', 4, 1, 1), ('InitialAnger', 10, 1, 0), ('NormalAttackAnger', 11, 1, 0), ('SpellAnger', 12, 1, 0), ('RoundAnger', 13, 1, 0),
              ('KillAnger', 14, 1, 0), ('HurtAngerRatio', 15, 1, 0), ('GetNormalAttackAnger', 16, 1, 0), ('MaxAnger', 17, 1, 0), ('TeamAnger', 18, 1, 0), ('CritProb', 20, 100, 1), ('AntiCritProb', 21, 100, 1),
              ('CritMul', 22, 100, 0), ('BlockProb', 23, 100, 1), ('AntiBlockProb', 24, 100, 1), ('BlockMul', 25, 100, 0), ('GiveDmgMul', 26, 100, 1), ('GetDmgMul', 27, 100, 1), ('IgnoreDefenceMul', 28, 100, 0),
              ('GiveHealMul', 29, 100, 0), ('GetHealMul', 30, 100, 0), ('SpellDmgAdd', 31, 0, 0), ('SpellHealAdd', 32, 0, 0), ('AngerCusMul', 38, 100, 0), ('Hp', 41, 0, 0), ('HpPercent', 42, 0, 0),
              ('HpLostPercent', 43, 0, 0), ('Anger', 51, 0, 0)]


def attributes():
    for name, number, ratio, grows in ATTRIBUTES:
        first = 30001 + 10 * number
        plain, percent, growth = (first, first + 1 if number <= 4 else None, first + 2) if ratio else (None,) * 3
        names = [plain, percent, plain]
        yield name, number, float(ratio), plain or 0, names, names, [growth, percent, growth] if grows and ratio else [None] * 3


RATES = '$[20]*($[22]+0.5)+0.35*$[21]+($[25]+0.5)*$[23]+0.35*$[24]+$[26]+$[27]+$[38]*0.6667+$[18]*0.002'
BODY = '$[1]*0.45+$[2]*4+$[3]*3+$[4]*0.2'


def formulas():
    for number in (1, 2, 3, 4):
        yield number, '$[1]*(1+$[2]/10000)+$[3]'
    for number in (*range(10, 19), *range(20, 29), 38):
        yield number, '$[0]+$[1]+$[3]'
    yield 1000, '(%s)*(1+(%s)*1)' % (BODY, RATES)
    yield 1001, BODY
    yield 1002, '(%s)*1' % RATES


# Monster level up to which a spell level holds
SPELL_LEVELS = [(23, 0), (29, 1), (30, 3), (31, 4), (32, 5), (33, 6), (34, 7), (35, 9), (37, 10), (38, 11), (39, 13), (41, 14), (42, 16), (43, 17), (44, 18), (46, 20), (47, 22), (48, 23), (50, 24), (51, 26),
                (56, 27), (57, 29), (58, 30), (59, 31), (60, 32), (61, 34), (62, 35), (63, 36), (65, 37), (67, 39), (76, 40), (77, 42), (78, 44), (79, 46), (80, 48), (81, 50), (82, 52), (83, 55), (84, 57), (85, 60),
                (93, 62), (94, 63), (95, 67), (96, 72), (97, 77), (98, 83), (99, 88), (150, 94)]


def build():
    sets = hero_spells.write() + monster_spells.write()
    power_spells.write()
    for rows, what in ((SPELLS, 'spell'), (EFFECTS, 'effect')):
        entries = [row[0] for row in rows]
        assert len(set(entries)) == len(entries), (what, [e for e in entries if entries.count(e) > 1][:5])
    table('spell_info', SPELL_COLUMNS, SPELLS)
    table('spell_initiative_effect', EFFECT_COLUMNS, EFFECTS)
    table('hero_spell_info', 'entry normal_attack_spell tran_spell spell aureole', sets)
    table('spell_team_upgrade', 'entry spell_id level bind_spell cost_item cost_value attr_class attr_value', power_spells.song_levels())
    table('spell_passive_effect', 'entry spell attr_class attr_value attr_grow', [(3000, 3000, [14003, 0, 0, 0], [24.0, 0.0, 0.0, 0.0], [6.0, 0.0, 0.0, 0.0]), (3011061, 301106, [1003, 3003, 0, 0], [100.0, 10.0, 0.0, 0.0], [10.0, 1.0, 0.0, 0.0]),
                                                                                  (101001, 10100, [2001, 3001, 0, 0], [0.0] * 4, [40.0, 40.0, 0.0, 0.0]), (200011, 20001, [1001, 0, 0, 0], [0.0] * 4, [900.0, 0.0, 0.0, 0.0])])
    table('attribute_info', 'attr_name attr_id show_value_ratio total_lang lang base_lang grow_lang', attributes())
    table('expression', 'entry expression', formulas())
    table('npc_spell_level', 'npc_level spell_level', [(level, next(value for bound, value in SPELL_LEVELS if level <= bound)) for level in range(151)])
    table('battle_buff', 'id catalog img arg', [(1000, 1, 11, [1, 50, 30, 0]), (1010, 1, 12, [2, 50, 30, 0]), (1020, 2, 13, [9000141, 30, 0, 0]), (1030, 2, 14, [10031, 30, 0, 0]), (1040, 3, 15, [303000, 0, 0, 0]),
                                                (1050, 3, 15, [331010, 0, 0, 0]), (1060, 4, 16, [30, 0, 0, 0]), (1070, 4, 17, [15, 0, 0, 0])])
    table('battle_build', 'id catalog img arg str_arg',
          [(1001 + k, 1, 2, [road, 1002 + k if k % 2 == 0 else 1000 + k], ['0', '0']) for k, road in enumerate((1, 0, 1, 0, 2, 1, 2, 1))]
          + [(1009, 2, 4, [1, 15], ['30', '5']), (1010, 3, 5, [0, 15], ['15', '5']), (1011, 3, 5, [2, 15], ['15', '5'])]
          + [(1012 + k, 4, 0, [road, 25], ['0', '0']) for k, road in enumerate((1, 0, 0, 2))] + [(1016, 5, 0, [0, 50010], ['1', '0']), (1017, 5, 0, [2, 50010], ['0', '0'])])
