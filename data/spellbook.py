"""Turns spells and their effects into rows. effects.py has all effects."""
import re

from effects import *
from rows import *

SPELLS, EFFECTS = [], []

# Effect types
HEALING_AT_ONCE = 2, 86, 98
HEALING = *HEALING_AT_ONCE, 5
STRIKES = 1, 60, 61, 72
BLOWS = *STRIKES, 68                    # damage for marks only follows a strike
FLIGHT = 9                              # ticks until a projectile arrives
STRIKE_AT, RECOVER = 14, 12             # ticks until a strike hits, and until the figure stands again
# Where the caster runs to, by whom the spell hits: `CastStyle` in src/app/views/battle/BattleRole.cpp
PLACES = {OPPOSITE: 11, BEHIND: 11, COLUMN: 11, FRONT: 24, OWN_FRONT: 0, BACK: 21, ENEMIES: 22, SAME: 11}


class Look:
    """How the spells of a fighter look and sound."""

    def __init__(self, hero=0, far=False, hit='light', element=5, sound=0):
        self.hero, self.far, self.hit, self.element, self.sound = hero, far, hit, element, sound or HIT_SOUNDS[hit]


DRAWN = {line[0].removeprefix('effects/') for line in (line.split('\t') for line in read('../art/effects.tsv'))
         if len(line) > 1}


# Sounds of some projectiles: stones, an anchor
ON_THE_WAY = dict.fromkeys((705102, 709102, 709103, 903103, 911102, 911103), 2103) | {327102: 2205}


def drawn(number, target=SELF):
    """The drawn effects of a spell: `seNUMBER` on its targets, or once for a whole side; `shNUMBER` where it hits."""
    show = {}
    if 'se%d' % number in DRAWN:
        show.update(animation_type=2 if target in (TEAM, ENEMIES) else 1, fly_effect_id=number, near=1)
    if 'sh%d' % number in DRAWN:
        show.update(hit_effect_id=number)
    if number in ON_THE_WAY:
        show.update(fly_sound_id=ON_THE_WAY[number])
    return show


def gain(text):
    """The part of the text with the number that grows with the level."""
    return next((part for part in re.split('[，。！；：]', text) if '%{1}' in part), text)


def spell(entry, name, kind, trigger, text, *effects, look=Look(), icon=0, chance=0, show=None, offset=0, rounds=0,
          under=1.0):
    """Adds a spell with all effects. `show` overrides the look of the first one."""
    show = show or {}
    children = [0]          # how many effects and spells within this one have got a row
    made = [effect_row(entry, k + 1, effect, effects, look, kind, trigger, show if k == 0 else {}, children)
            for k, effect in enumerate(effects)]
    EFFECTS.extend(made)
    # The numbers that the text shows. Auras are compared by theirs
    named = max((int(n) for n in re.findall(r'%\{(\d)\}', text)), default=3 if kind == HALO else 0)
    numbers = [effect.shown for effect in effects if effect.shown][:named]
    numbers += [(0, 0)] * (3 - len(numbers))
    first = effects[0]
    acts = trigger != BEFORE
    strikes = acts and any(effect.kind in STRIKES for effect in effects)
    near = strikes and not look.far and show.get('near', 'animation_type' not in show)
    style = (PLACES.get(first.target, 11) if first.target < 2000 else 0) if near else 0
    shown = sum(effect.shown is not None for effect in effects)
    assert all(int(n) <= shown for n in re.findall(r'%\{(\d)\}', text)), (name, text)

    def at_first(place):
        base, grows = numbers[int(place[1]) - 1]
        return '%g' % round(base or grows, 1)
    growing, plain = add_text(text), add_text(re.sub(r'%\{(\d)\}', at_first, text))
    ultimate = kind == ULTIMATE
    SPELLS.append(Row(entry=entry, name=add_text(name), class_=kind, trigger=trigger,
                      energy=1000 if kind == SKILL else 0, hp_under=under,
                      can_change=int(strikes and kind != HALO and first.target != ENEMIES),
                      action_name={SKILL: 1, SPECIAL: 2, ULTIMATE: 3}.get(kind, 0), bar=STRIKE_AT if acts else 0,
                      aar=(26 if ultimate else RECOVER) if acts else 0, cast_style=style, speed=700 if style else 0,
                      ghost=60 if style and kind != BLOW else 0, offset=offset, duration=rounds, chance=chance,
                      screen_scale={SKILL: 15, ULTIMATE: 35}.get(kind, 0), action_delay=[0] * 7, spirit='0',
                      action_style='shake,12,%d' % (4 if first.target == ENEMIES else 2) if ultimate and strikes
                      else '0', icon=icon or 900100,
                      play_sound='Vox_Skl_%d' % look.hero if look.hero and kind in (SKILL, ULTIMATE) else '0',
                      magic_type=look.element if ultimate else 0, basic_des=plain, short_des=plain, effect_des=growing,
                      levelup_des=add_text(gain(text)), base=[round(float(a), 1) for a, b in numbers],
                      base_add=[round(float(b), 4) for a, b in numbers]))
    return entry


def number_of(entry, value, look, children):
    """The number of an argument; an effect or a spell gets a row of its own."""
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


def place_of_sign(sign):
    """Where the icon of a buff stands: 0 at the feet, 1 at the body, 2 above the head, 3 beside it."""
    if sign in (STUN, SLEEP, SILENT, CHARMED, CURSED, TAUNTED):
        return 2
    return 3 if sign in (UP, DOWN) else 0 if sign in (REGEN, POISON, BURN) else 1


def effect_row(entry, place, effect, all_effects, look, kind, trigger, show, children, number=None):
    more = effect.more
    args = [float(number_of(entry, effect.args.get(k, 0), look, children)) for k in range(13)]
    lasting = sum(e.kind == effect.kind and e.rounds > 0 for e in all_effects)
    harms = effect.kind in BLOWS
    flies = harms and flying(effect, look, trigger)
    # Debuffs start when the projectile arrives
    follows = place > 0 and effect.harm and effect.rounds and all_effects[0].kind in BLOWS and flying(all_effects[0],
                                                                                                      look, trigger)
    picture = look.hero * 100 + 10 if look.hero else 0
    blows = max(1, more.get('stages', '').count('{') - 1)      # they share the distance that they push the target
    # Ultimates without damage or healing show a glow on all targets
    glows = kind == ULTIMATE and place == 1 and not harms and effect.kind not in HEALING
    comes = KIND_SOUNDS.get(effect.kind) or SIGN_SOUNDS.get(effect.sign, 0) * (0 < effect.rounds < FOREVER)
    heals = 0 if effect.kind not in HEALING_AT_ONCE else 2302 if effect.target == TEAM else 2301
    row = Row(entry=number or entry * 10 + place, spell_id=entry if place else 0, effect_type=effect.kind,
              target=effect.target, live_by_giver=int(harms), animation_type=1 if glows else 3 if flies else 0,
              fly_effect_id=(900002 if effect.harm else 900001) if glows else picture if flies else 0,
              fly_effect_zoom=1.0, speed=300 if flies else 0, fly_sound_id=0 if trigger == BEFORE or harms else comes,
              delay=more.get('delay', 8 if glows else FLIGHT if follows else 0), duration=effect.rounds,
              duration_end_type=more.get('end', 0), max_stack=more.get('stack', lasting) if effect.rounds else 0,
              debuff=effect.harm, control=effect.hold, can_cleanup=int(0 < effect.rounds < FOREVER),
              dead_keep=more.get('kept', 0), remove_by_giverdeath=more.get('with_giver', 0),
              hit_effect_id=(picture or 1 + HITS.index(look.hit)) if harms else 13 if effect.kind in HEALING else 0,
              hit_effect_zoom=1.0, hit_shock=(3 if kind == ULTIMATE else 1 if kind == SKILL else 0) if harms else 0,
              hit_sound_id=look.sound if harms else heals, buff_effect_id=effect.sign if 0 < effect.rounds < FOREVER else 0,
              buff_effect_position=place_of_sign(effect.sign), enemy_hit_action='0',
              many_hit=int(more.get('stages', '').count('{') > 3), repel_height=8 if harms and kind == ULTIMATE else 0,
              repel_distance={ULTIMATE: 40, SKILL: 24}.get(kind, 8) // blows if harms else 0, hit_type='0',
              perdamage_delay=more.get('stages', '{}'), chance=float(more.get('chance', 1)), arg=args,
              **{'arg%d_add' % k: float(effect.grow.get(k, 0)) for k in (9, 10, 11, 12)})
    row.update((column, value) for column, value in show.items() if column != 'near')
    return row
