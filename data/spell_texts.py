"""Compares the texts of spells with their effects: whom they hit, how often, how strong, how long."""
import collections
import re

from effects import ANGER_GAIN, BEST, ENEMIES, ENERGY, TEAM
from rows import *

# Whom an effect hits, by the last two digits of its target, and the words for them. Some spells pass the front row
WHOM = {11: ('the front row', '(?<!繞過|越過|人站|前方)前排(?!後)'), 13: ('the back row', '後排'), 24: ('a column', '列'),
        50: ('the weakest', '虛弱|傷得最重|剩最少'), 51: ('the healthiest', '最健康'), 60: ('the highest attack', '攻擊最高'),
        80: ('the angriest', '怒氣最高'), 81: ('the calmest', '怒氣最低')}
# Effect types that have words of their own, which no other spell uses
STATES = [({2, 5, 81, 82, 86, 98, 102, 105}, 'heals', '恢復|喝下去|多治'), ({16}, 'shields', '擋下'),
          ({18}, 'reflects', '彈回'), ({19}, 'cleanses', '洗掉|帶走|劃掉'), ({23}, 'confuses', '分不清|亂揮'),
          ({24}, 'stuns', '人一回合動不了|凍住|睡一回合|麻一回合|停下來|變成(呆頭)?鵝|忘了出手'),
          ({26}, 'silences', '[能要]用技能'), ({55}, 'binds two', '兩個人?都動不了'), ({88}, 'blinds', '看不見')]
# By effect type, arguments that say how often it works, and every how many rounds or actions
USES = {21: [1], 22: [0, 1], 28: [1], 48: [1], 90: [10]}
INTERVALS = {5: 0, 35: 2, 71: 2, 89: 1}
# Arguments whose numbers players must know: as percentages, and as they are
PERCENT = {1: [9], 2: [9, 12], 4: [9, 11], 5: [9, 11], 7: [9], 8: [9], 9: [9], 10: [9], 11: [9], 12: [9], 16: [9, 11],
           18: [9], 21: [10], 27: [10], 28: [10], 29: [3], 33: [9], 35: [10], 36: [9], 41: [9], 44: [9],
           45: [1, 2, 4, 5], 48: [10], 50: [2, 10], 51: [9], 52: [0], 53: [9], 58: [9], 60: [9], 62: [9, 10], 65: [9],
           66: [10], 68: [1], 70: [1, 7], 72: [9], 74: [9], 75: [9, 10], 76: [9, 10], 77: [9], 78: [9, 10],
           79: [9, 10], 80: [1], 81: [9], 82: [9], 83: [10], 86: [9], 90: [9], 93: [9], 95: [1, 3], 96: [9],
           98: [9, 10], 101: [0], 102: [10], 103: [9], 104: [9], 105: [10], 106: [0], 110: [0, 9]}
AMOUNT = {3: [9], 6: [9], 66: [9], 77: [0], 91: [9], 108: [9], 109: [9]}
BY_ATTACK = {1: 9, 2: 9, 4: 9, 5: 9, 16: 9, 68: 1}              # arguments that multiply the attack
CASTS = {35: [4], 39: [0, 2, 4, 6, 8], 58: [1], 71: [9], 100: [2]}      # arguments that name another spell
CHANGE, CHARGE, SHARED_CHANGE, LENGTHEN = 13, 58, 73, 87
ULTIMATE, AURA = 5, 6                                           # classes
NUMBERS = '零一兩三四五六七八九'


def deeds(effect):
    """What an effect does, and the words that a text needs for it."""
    rounds, count = effect.duration, effect.target // 100 % 10
    if 0 < rounds < 9 and (rounds > 1 or effect.buff_effect_id) and effect.effect_type != CHARGE:
        yield 'lasts %d round(s)' % rounds, '(?<!第)%s回合' % NUMBERS[rounds]
    if count in (2, 3) and effect.target % 100 >= 50:
        yield 'hits %d' % count, NUMBERS[count] + '[個位人把]'
    if effect.target == ENEMIES:
        yield 'hits all enemies', '敵|所有|全部|每個?人'
    if effect.target == TEAM and effect.effect_type:
        yield 'is for all allies', '隊|每個?人|一人|大家|朋友|魔軍'
    for uses in (int(effect.arg[place]) for place in USES.get(effect.effect_type, ())):
        if 0 < uses < 9:
            yield 'works %d time(s)' % uses, NUMBERS[uses] + '[次下個]'
    every = int(effect.arg[INTERVALS[effect.effect_type]]) if effect.effect_type in INTERVALS else 1
    if every > 1:
        yield 'works every %d rounds or actions' % every, NUMBERS[every] + '(個?回合|次)'


def strengths(effect):
    """The numbers of an effect that players must know."""
    arg = effect.arg
    yield effect.chance * 100
    yield from (arg[place] * 100 for place in PERCENT.get(effect.effect_type, ()))
    yield from (arg[place] for place in AMOUNT.get(effect.effect_type, ()))
    if effect.effect_type == CHANGE:
        yield (arg[9] or effect.arg9_add) * 100
        yield (arg[10] or effect.arg10_add) * (1 if arg[0] in (ANGER_GAIN, ENERGY) else 100)
    if effect.effect_type == SHARED_CHANGE:
        yield arg[9] * 100 * (1 + arg[11] if effect.target == BEST else 1)     # this ally is one of the others, too
        yield arg[9] * 100 * arg[11]


def numbers_in(text):
    """All numbers in a text as percentages: 30%, 300點, 三成半, 四分之一, 一半, 加倍."""
    yield from map(float, re.findall(r'(\d+(?:\.\d+)?)[%點]', text))
    for tenths, half in re.findall('([一兩三四五六七八九])成(半?)', text):
        yield NUMBERS.index(tenths) * 10 + 5 * len(half)
    yield from (100 / NUMBERS.index(parts) for parts in re.findall('([三四五])分之一', text))
    yield from [50] * ('一半' in text) + [200] * bool(re.search('加倍|一倍', text))


def unmatched(numbers, others):
    """Numbers that the others don't have, also not as what is left or what is added."""
    known = {round(abs(number), 1) for number in others}
    known |= {round(each, 1) for number in known for each in (100 - number, number - 100, number + 100)}
    return sorted({round(abs(number), 1) for number in numbers} - known - {0, 100})


def text_of(spell):
    """The spell's text with its numbers. Where one begins at 0, how much it grows."""
    def number(found):
        place = int(found[1]) - 1
        return '%g' % (spell.base[place] or spell.base_add[place])
    return re.sub(r'%\{(\d)\}', number, TEXTS[spell.effect_des])


def missing_deeds(effects, text):
    for deed, words in {deed for effect in effects for deed in deeds(effect)}:
        if not re.search(words, text):
            yield deed


def wrong_numbers(effects, text):
    told, real = list(numbers_in(text)), [number for effect in effects for number in strengths(effect)]
    yield from ('has the strength %g' % number for number in unmatched(real, told))
    yield from ('has no strength %g' % number for number in unmatched(told, real))


def wrong_rounds(effects, text):
    longer = sum(effect.arg[9] for effect in effects if effect.effect_type == LENGTHEN)
    known = {effect.duration + longer for effect in effects}
    known |= {effect.arg[INTERVALS[effect.effect_type]] for effect in effects if effect.effect_type in INTERVALS}
    for rounds in re.findall('(?<!第)([兩三四五])回合', text):
        if NUMBERS.index(rounds) not in known:
            yield "doesn't last %d rounds" % NUMBERS.index(rounds)


def wrong_kinds(effects, text):
    """Targets and states that either the effects or the text have, but not both."""
    hit = {number % 100 for effect in effects for number in (effect.target, *effect.arg) if 1000 < number < 3000}
    types = {effect.effect_type for effect in effects}
    kinds = [(kind in hit, 'hits ' + whom, words) for kind, (whom, words) in WHOM.items()]
    kinds += [(bool(types & state), deed, words) for state, deed, words in STATES]
    for is_so, deed, words in kinds:
        if is_so != bool(re.search(words, text)):
            yield deed if is_so else 'never ' + deed


def wrong_basis(effects, text, basis):
    """Whose attack the effects multiply: the caster's, that of the team's ultimates, or the highest of the team."""
    if basis not in text and any(effect.arg[BY_ATTACK[effect.effect_type]] for effect in effects
                                 if effect.effect_type in BY_ATTACK):
        yield 'is as strong as ' + basis


def effects_by_spell():
    """All effects that players see as one spell, also those of the spells that it casts."""
    own = collections.defaultdict(list)
    for effect in rows_of('spell_initiative_effect'):
        own[effect.spell_id or effect.entry // 100].append(effect)
    cast = {spell: [int(effect.arg[place]) for effect in effects for place in CASTS.get(effect.effect_type, ())]
            for spell, effects in own.items()}
    return {spell: sum((own[other] for other in cast[spell] if other in own), effects)
            for spell, effects in own.items()}


def false_words():
    """Spells whose text says something else than their effects do."""
    effects = effects_by_spell()
    of_leaders = {entry for row in rows_of('spell_team_upgrade') for entry in (row.spell_id, *row.bind_spell)}
    of_leaders |= {entry for row in rows_of('dragon_crystal_star_up') for entry in row.skill}
    for spell in {(row.name, row.effect_des): row for row in rows_of('spell_info') if row['class'] != AURA}.values():
        text, own = text_of(spell), effects[spell.entry]
        basis = '奧義傷害' if spell['class'] == ULTIMATE else '最高攻擊' if spell.entry in of_leaders else '攻擊'
        faults = [*missing_deeds(own, text), *wrong_numbers(own, text), *wrong_rounds(own, text),
                  *wrong_kinds(own, text), *wrong_basis(own, text, basis)]
        yield from ('%s %s, but says: %s' % (TEXTS[spell.name], fault, text) for fault in sorted(faults))
