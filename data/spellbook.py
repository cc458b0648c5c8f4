"""The words in which spells are written: what a spell does stands there as a list of what its effects do."""
import re

from rows import *

BLOW, SKILL, SPECIAL, ULTIMATE, HALO = 100, 1, 2, 5, 6          # classes
AT_FULL, EACH_ROUND, BEFORE, BEFORE_SHOWN = 1, 3, 4, 5           # what sets a spell off
FOREVER = 99

HP, ATTACK, DEFENCE, ANGER_GAIN, ENERGY = 1, 2, 3, 11, 18        # attributes
DEALS, TAKES_LESS, IGNORES, HEALS, LIFE, LOST_LIFE = 26, 27, 28, 29, 42, 43
EVERY_SPELL = (1, 1, 1, 1)                                       # blow, special, skill, ultimate

# Whom an effect reaches
SELF, TEAM, ENEMIES, SAME = 2104, 2999, 1999, 9999
OPPOSITE, BEHIND, COLUMN, FRONT, BACK, OWN_FRONT = 1105, 1106, 1224, 1311, 1313, 2311
ANYBODY, TWO, THREE, SOME = 1190, 1290, 1390, 1391
WEAKEST, TWO_WEAKEST, THREE_WEAKEST, HEALTHIEST = 1150, 1250, 1350, 1151
STRONGEST, TWO_STRONGEST, ANGRIEST, TWO_ANGRIEST = 1160, 1260, 1180, 1280
WOUNDED, TWO_WOUNDED, BEST, TWO_BEST, CALMEST, TWO_CALMEST = 2150, 2250, 2160, 2260, 2181, 2281

# Pictures over the head of whoever holds a lasting effect
UP, DOWN, SHIELD, REGEN, POISON, BURN, FROZEN, STUN, SLEEP, SILENT, BOUND, TAUNTED, CHARMED, CURSED = range(1, 15)
HITS = 'slash smash pierce claw fire ice lightning water wind light shadow poison heal'.split()
HIT_SOUNDS = dict(zip(HITS, (2001, 2002, 2003, 2004, 2101, 2108, 2109, 2102, 2105, 2107, 2110, 2309, 2301)))
# What is heard when a lasting effect comes, by its sign; and what else isn't a blow, by the kind of effect
SIGN_SOUNDS = {UP: 2303, DOWN: 2304, SHIELD: 2015, POISON: 2309, BURN: 2310, FROZEN: 2108, STUN: 2305, SLEEP: 2306, SILENT: 2308, BOUND: 2307, CURSED: 2110}
KIND_SOUNDS = {3: 2311, 27: 2312}

SPELLS, EFFECTS = [], []


class Effect:
    """One row: its type, whom it reaches, its thirteen arguments by place, what grows with the spell's level, and how long it lasts."""

    def __init__(self, kind, target, args=None, grow=None, rounds=0, harm=0, hold=0, sign=0, shown=None, **more):
        self.kind, self.target, self.args, self.grow, self.rounds = kind, target, args or {}, grow or {}, rounds
        self.harm, self.hold, self.sign, self.shown, self.more = harm, hold, sign, shown, more


def flags(first, which=EVERY_SPELL):
    return {first + k: flag for k, flag in enumerate(which)}


def cut(*shares):
    """Stages of a blow: (ticks since the one before, share)"""
    return '{%s}' % ','.join('{%d,%s}' % (wait, share) for wait, share in shares)


def hit(target, times, grow=.01, stages='{{0,1}}', **more):
    return Effect(1, target, {9: times}, {9: grow}, stages=stages, shown=(times * 100, grow * 100), **more)


def heal(target, times=0, share=0, of_lost=0, grow=.01, **more):
    return Effect(2, target, {2: of_lost, 9: times, 12: share}, {9: grow} if times else {}, stages='{{0,1}}', shown=(times * 100, grow * 100) if times else (share * 100, 0), **more)


def anger(target, amount, **more):
    return Effect(3, target, {9: amount}, harm=int(amount < 0), shown=(abs(amount), 0), **more)


def burn(target, share, rounds=2, kind=0, times=0, **more):
    """Fire 0, bleeding 1, poison 2: a share of the most hp, up to three times the caster's attack."""
    return Effect(4, target, {0: 1, 2: kind, 8: 3, 9: times, 11: share}, {9: .004}, rounds, harm=1, sign=(BURN, DOWN, POISON)[kind], shown=(share * 100, 0), **more)


def regen(target, times, rounds=2, **more):
    return Effect(5, target, {0: 1, 9: times}, {9: .005}, rounds, sign=REGEN, shown=(times * 100, .5), **more)


def calm(target, amount, rounds=2, **more):
    """Anger that comes, or goes, at every turn."""
    return Effect(6, target, {1: 1, 9: amount}, {}, rounds, harm=int(amount < 0), sign=UP if amount > 0 else DOWN, shown=(abs(amount), 0), **more)


def change(target, attribute, by, rounds=2, grow=0, **more):
    """Attack, defence and hp by a share, everything else by a plain value."""
    plain = attribute not in (HP, ATTACK, DEFENCE)
    shown = (abs(by) * (1 if attribute in (ANGER_GAIN, ENERGY) else 100), abs(grow) * 100)
    return Effect(13, target, {0: attribute, 3: 1, 10 if plain else 9: by}, {10 if plain else 9: grow}, rounds, harm=int(by < 0), sign=UP if by > 0 else DOWN, shown=shown, **more)


def shield(target, share=0, rounds=2, times=0, against=EVERY_SPELL, **more):
    return Effect(16, target, {**flags(1, against), 9: times, 11: share}, {11: .0005} if share else {9: .01}, rounds, sign=SHIELD, shown=(share * 100 or times * 100, .05 if share else 1), **more)


def reflect(target, share, rounds=FOREVER, **more):
    return Effect(18, target, {0: 1, **flags(1), 9: share, 12: .1}, {}, rounds, shown=(share * 100, 0), **more)


def wash(target, most=0, good=0):
    """Takes off what harms, or from enemies what helps."""
    return Effect(19, target, {0: 2 if good else 3, 9: most}, harm=good)


def endure(target, uses, share, rounds=FOREVER, **more):
    return Effect(21, target, {0: 2, 1: uses, **flags(2), 6: 5, 9: 1, 10: -share}, {}, rounds, shown=(share * 100, 0), **more)


def immune(target, controls, harms, rounds=2, **more):
    return Effect(22, target, {0: controls, 1: harms, 9: 1, 10: 1}, {}, rounds, sign=SHIELD if rounds < FOREVER else 0, **more)


def hold(kind, target, chance=1.0, rounds=1, sign=STUN, args=None, **more):
    return Effect(kind, target, args, {}, rounds, harm=1, hold=1, sign=sign, chance=chance, shown=(chance * 100, 0), **more)


def confuse(target, chance=1.0, **more):
    return hold(23, target, chance, sign=CHARMED, **more)


def stun(target, chance=1.0, sign=STUN, **more):
    return hold(24, target, chance, sign=sign, **more)


def silence(target, chance=1.0, **more):
    return hold(26, target, chance, sign=SILENT, args={3: 1}, **more)


def blind(target, chance=1.0, rounds=1, **more):
    return Effect(88, target, {}, {}, rounds, harm=1, sign=DOWN, chance=chance, shown=(chance * 100, 0), **more)


def energy(target, amount):
    return Effect(91, target, {9: amount}, harm=int(amount < 0), shown=(abs(amount), 0))


def trait(kind, args, grow=None, shown=None, **more):
    """What the caster keeps for the whole fight."""
    return Effect(kind, SELF, args, grow, FOREVER, shown=shown, kept=1, **more)


def own(kind, args, grow=None, shown=None, **more):
    """What makes the caster's blow of the same spell stronger, and ends with it."""
    return Effect(kind, SELF, args, grow, 0, shown=shown, **more)


class Cast:
    """A spell that an effect casts: it stands beside its owner."""

    def __init__(self, name, text, *effects, kind=SPECIAL, **more):
        self.name, self.text, self.effects, self.kind, self.more = name, text, effects, kind, more


SPELL_COLUMNS = ('entry name class action_name trigger energy hp_under can_change bar aar cast_style cast_action screen_scale action_delay speed spirit action_style ghost offset duration chance icon play_sound '
                 'hit_sound basic_des effect_des levelup_des short_des base base_add magic_type magiccircle_type strokes_words round_show')
EFFECT_COLUMNS = ('entry spell_id effect_type target live_by_giver animation_type fly_effect_id fly_effect_zoom fly_effect_x fly_effect_y speed fly_sound_id fly_sound_delay delay duration duration_end_type '
                  'max_stack debuff control can_cleanup dead_keep remove_by_giverdeath hit_effect_id hit_effect_zoom hit_effect_position effect_shock hit_shock hit_sound_id hit_sound_delay buff_effect_id '
                  'screen_scale buff_effect_position enemy_hit_action many_hit repel_height repel_distance hit_type perdamage_delay chance arg arg9_add arg10_add arg11_add arg12_add')

HEALING = 2, 5, 86, 98                  # kinds of effects
BLOWS = 1, 60, 61, 68, 72
FLIGHT = 9                              # ticks until what flies arrives
STRIKE_AT, RECOVER = 14, 12             # ticks until a figure's arm comes down, and until it stands again
PLACES = {OPPOSITE: 11, BEHIND: 11, COLUMN: 11, FRONT: 24, OWN_FRONT: 0, BACK: 21, ENEMIES: 22, SAME: 11}


class Look:
    """How a fighter's spells look: by figure where there is one."""

    def __init__(self, hero=0, far=False, hit='light', element=5, sound=0):
        self.hero, self.far, self.hit, self.element, self.sound = hero, far, hit, element, sound or HIT_SOUNDS[hit]


DRAWN = {line[0].removeprefix('effects/') for line in (line.split('\t') for line in read('../art/effects.tsv')) if len(line) > 1}


# What is heard on the way: stones, and an anchor that is thrown
ON_THE_WAY = dict.fromkeys((705102, 709102, 709103, 903103, 911102, 911103), 2103) | {327102: 2205}


def drawn(number, target=SELF):
    """How a spell looks for which effects of its number are drawn: se, on everybody whom it reaches or once for a whole side, and sh, where it hits."""
    show = {}
    if 'se%d' % number in DRAWN:
        show.update(animation_type=2 if target in (TEAM, ENEMIES) else 1, fly_effect_id=number, near=1)
    if 'sh%d' % number in DRAWN:
        show.update(hit_effect_id=number)
    if number in ON_THE_WAY:
        show.update(fly_sound_id=ON_THE_WAY[number])
    return show


def gain(text):
    """What gets better with the level: the part of the sentence with the first number, the only one that grows."""
    return next((part for part in re.split('[，。！；：]', text) if '%{1}' in part), text)


def spell(entry, name, kind, trigger, text, *effects, look=Look(), icon=0, chance=0, show=None, offset=0, rounds=0, under=1.0):
    """Writes a spell, its effects, and what those cast or leave behind. `show` overrides what its first effect looks like."""
    show = show or {}
    children = [0]
    made = [effect_row(entry, k + 1, effect, effects, look, kind, trigger, show if k == 0 else {}, children) for k, effect in enumerate(effects)]
    EFFECTS.extend(made)
    numbers = [effect.shown for effect in effects if effect.shown][:3]
    numbers += [(0, 0)] * (3 - len(numbers))
    first = effects[0]
    acts = trigger != BEFORE
    strikes = acts and any(effect.kind in (1, 60, 61, 72) for effect in effects)
    near = strikes and not look.far and show.get('near', 'animation_type' not in show)
    style = (PLACES.get(first.target, 11) if first.target < 2000 else 0) if near else 0
    assert all(int(n) <= len([effect for effect in effects if effect.shown]) for n in re.findall(r'%\{(\d)\}', text)), (name, text)

    def at_first(place):
        base, grows = numbers[int(place[1]) - 1]
        return '%g' % round(base or grows, 1)
    growing, plain = words(text), words(re.sub(r'%\{(\d)\}', at_first, text))
    ultimate = kind == ULTIMATE
    row = dict.fromkeys(SPELL_COLUMNS.split(), 0)
    row.update(entry=entry, name=words(name), trigger=trigger, energy=1000 if kind == SKILL else 0, hp_under=under, can_change=int(strikes and kind != HALO and first.target != ENEMIES),
               action_name={SKILL: 1, SPECIAL: 2, ULTIMATE: 3}.get(kind, 0), bar=STRIKE_AT if acts else 0, aar=(26 if ultimate else RECOVER) if acts else 0,
               cast_style=style, speed=700 if style else 0, ghost=60 if style and kind != BLOW else 0, offset=offset, duration=rounds, chance=chance,
               screen_scale={SKILL: 15, ULTIMATE: 35}.get(kind, 0), action_delay=[0] * 7, spirit='0', action_style='shake,12,%d' % (4 if first.target == ENEMIES else 2) if ultimate and strikes else '0',
               icon=icon or 900100, play_sound='Vox_Skl_%d' % look.hero if look.hero and kind in (SKILL, ULTIMATE) else '0', magic_type=look.element if ultimate else 0,
               basic_des=plain, short_des=plain, effect_des=growing, levelup_des=words(gain(text)), base=[round(float(a), 4) for a, b in numbers], base_add=[round(float(b), 4) for a, b in numbers],
               **{'class': kind})
    SPELLS.append(tuple(row.values()))
    return entry


def number_of(entry, value, look, children):
    """An argument is a number, or an effect or a spell that gets a row of its own."""
    if isinstance(value, Effect):
        children[0] += 1
        number = entry * 100 + 50 + children[0]
        EFFECTS.append(effect_row(entry, 0, value, (value,), look, SPECIAL, BEFORE, {}, children, number))
        return number
    if isinstance(value, Cast):
        children[0] += 1
        number = entry * 100 + 60 + children[0]
        spell(number, value.name, value.kind, AT_FULL, value.text, *value.effects, look=look, **value.more)
        return number
    return value


def flying(blow, look, trigger):
    return look.far and blow.target != ENEMIES and trigger != BEFORE


def effect_row(entry, place, effect, all_effects, look, kind, trigger, show, children, number=None):
    more = effect.more
    args = [float(number_of(entry, effect.args.get(k, 0), look, children)) for k in range(13)]
    lasting = sum(e.kind == effect.kind and e.rounds > 0 for e in all_effects)
    harms = effect.kind in BLOWS
    flies = harms and flying(effect, look, trigger)
    # What burns or freezes him comes with what flies, not before it.
    follows = place > 0 and effect.harm and effect.rounds and all_effects[0].kind in BLOWS and flying(all_effects[0], look, trigger)
    picture = look.hero * 100 + 10 if look.hero else 0
    blows = max(1, more.get('stages', '').count('{') - 1)      # they share the way that they push their victim
    # An ultimate that neither strikes nor heals is seen by the light, or the dark, round everybody whom it reaches.
    glows = kind == ULTIMATE and place == 1 and not harms and effect.kind not in HEALING
    comes = KIND_SOUNDS.get(effect.kind) or SIGN_SOUNDS.get(effect.sign, 0) * (0 < effect.rounds < FOREVER)
    row = dict.fromkeys(EFFECT_COLUMNS.split(), 0)
    row.update(entry=number or entry * 10 + place, spell_id=entry if place else 0, effect_type=effect.kind, target=effect.target, live_by_giver=int(harms),
               animation_type=1 if glows else 3 if flies else 0, fly_effect_id=(900002 if effect.harm else 900001) if glows else picture if flies else 0, fly_effect_zoom=1.0, speed=300 if flies else 0,
               fly_sound_id=0 if trigger == BEFORE or harms else comes,
               delay=more.get('delay', 8 if glows else FLIGHT if follows else 0), duration=effect.rounds, duration_end_type=more.get('end', 0), max_stack=lasting if effect.rounds else 0,
               debuff=effect.harm, control=effect.hold, can_cleanup=int(0 < effect.rounds < FOREVER), dead_keep=more.get('kept', 0), remove_by_giverdeath=more.get('with_giver', 0),
               hit_effect_id=(picture or 1 + HITS.index(look.hit)) if harms else 13 if effect.kind in HEALING else 0, hit_effect_zoom=1.0, hit_shock=(3 if kind == ULTIMATE else 1 if kind == SKILL else 0) if harms else 0,
               hit_sound_id=look.sound if harms else (2302 if effect.target == TEAM else 2301) if effect.kind in (2, 86, 98) else 0, buff_effect_id=effect.sign if 0 < effect.rounds < FOREVER else 0,
               buff_effect_position=2 if effect.sign in (STUN, SLEEP, SILENT, CHARMED, CURSED, TAUNTED) else 3 if effect.sign in (UP, DOWN) else 0 if effect.sign in (REGEN, POISON, BURN) else 1, enemy_hit_action='0', many_hit=int(more.get('stages', '').count('{') > 3),
               repel_height=8 if harms and kind == ULTIMATE else 0, repel_distance={ULTIMATE: 40, SKILL: 24}.get(kind, 8) // blows if harms else 0, hit_type='0', perdamage_delay=more.get('stages', '{}'),
               chance=float(more.get('chance', 1)), arg=args, **{'arg%d_add' % k: float(effect.grow.get(k, 0)) for k in (9, 10, 11, 12)})
    row.update(show)
    return tuple(row[c] for c in EFFECT_COLUMNS.split())
