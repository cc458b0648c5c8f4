"""All effects that spells can have, as functions with the arguments that matter. See hero_spells.py for examples."""

BLOW, SKILL, SPECIAL, ULTIMATE, HALO = 100, 1, 2, 5, 6          # spell classes
# triggers: at full anger, each round, before the fight unseen or shown
AT_FULL, EACH_ROUND, BEFORE, BEFORE_SHOWN = 1, 3, 4, 5
FOREVER = 99

HP, ATTACK, DEFENCE, ANGER_GAIN, ENERGY = 1, 2, 3, 11, 18        # attributes
DEALS, TAKES_LESS, IGNORES, HEALS, LIFE, LOST_LIFE = 26, 27, 28, 29, 42, 43
EVERY_SPELL, SKILLS = (1, 1, 1, 1), (0, 0, 1, 0)                 # blow, special, skill, ultimate
BY_ROUND, BY_MODE = 6, 7        # layers of damage. Bonuses of the same layer add up, those of different ones multiply

# Targets of an effect. SAME: those of the spell's first effect
SELF, TEAM, ENEMIES, SAME = 2104, 2999, 1999, 9999
OPPOSITE, BEHIND, COLUMN, FRONT, BACK, OWN_FRONT = 1105, 1106, 1224, 1311, 1313, 2311
ANYBODY, TWO, THREE, SOME = 1190, 1290, 1390, 1391
WEAKEST, TWO_WEAKEST, THREE_WEAKEST, HEALTHIEST = 1150, 1250, 1350, 1151
STRONGEST, TWO_STRONGEST, ANGRIEST, TWO_ANGRIEST = 1160, 1260, 1180, 1280
WOUNDED, TWO_WOUNDED, BEST, TWO_BEST, CALMEST, TWO_CALMEST = 2150, 2250, 2160, 2260, 2181, 2281
FRIEND, COMPANIONS = 2190, 2998                                      # one random ally; all allies except the caster

# Icons of buffs and debuffs over the head of a fighter
UP, DOWN, SHIELD, REGEN, POISON, BURN, FROZEN, STUN, SLEEP, SILENT, BOUND, TAUNTED, CHARMED, CURSED = range(1, 15)
HITS = 'slash smash pierce claw fire ice lightning water wind light shadow poison heal'.split()
HIT_SOUNDS = dict(zip(HITS, (2001, 2002, 2003, 2004, 2101, 2108, 2109, 2102, 2105, 2107, 2110, 2309, 2301)))
# Sounds of buffs and debuffs by icon, and of some effects by their kind
SIGN_SOUNDS = {UP: 2303, DOWN: 2304, SHIELD: 2015, POISON: 2309, BURN: 2310, FROZEN: 2108, STUN: 2305, SLEEP: 2306,
               SILENT: 2308, BOUND: 2307, CURSED: 2110}
KIND_SOUNDS = {3: 2311, 27: 2312}


class Effect:
    """A row of `spell_initiative_effect`. `kind` is a number in src/app/models/logic/EffectTypes.h.

    `args` are its arguments by number, `grow` what they gain with each spell level. `shown` are the number and its
    growth that the text of the spell shows."""

    def __init__(self, kind, target, args=None, grow=None, rounds=0, harm=0, hold=0, sign=0, shown=None, **more):
        self.kind, self.target, self.args, self.grow, self.rounds = kind, target, args or {}, grow or {}, rounds
        self.harm, self.hold, self.sign, self.shown, self.more = harm, hold, sign, shown, more


class Cast:
    """A spell that an effect casts. It gets a row of its own."""

    def __init__(self, name, text, *effects, kind=SPECIAL, **more):
        self.name, self.text, self.effects, self.kind, self.more = name, text, effects, kind, more


def flags(first, which=EVERY_SPELL):
    return {first + k: flag for k, flag in enumerate(which)}


def cut(*shares):
    """Several hits that share the damage: (ticks since the hit before, share of the damage)"""
    return '{%s}' % ','.join('{%d,%s}' % (wait, share) for wait, share in shares)


def hit(target, times, grow=.01, stages='{{0,1}}', anew=0, **more):
    """Damage in multiples of the attack. With `anew` each stage chooses a new target."""
    return Effect(1, target, {1: anew, 9: times}, {9: grow}, stages=stages, shown=(times * 100, grow * 100), **more)


def heal(target, times=0, share=0, of_lost=0, grow=.01, **more):
    return Effect(2, target, {2: of_lost, 9: times, 12: share}, {9: grow} if times else {}, stages='{{0,1}}',
                  shown=(times * 100, grow * 100) if times else (share * 100, 0), **more)


def anger(target, amount, **more):
    return Effect(3, target, {9: amount}, harm=int(amount < 0), shown=(abs(amount), 0), **more)


def burn(target, share, rounds=2, kind=0, times=0, **more):
    """Damage in each round, as a share of maximum health, at most three times the attack.

    kind: 0 burning, 1 bleeding, 2 poison"""
    return Effect(4, target, {0: 1, 2: kind, 8: 3, 9: times, 11: share}, {9: .004} if times else {11: .0003}, rounds,
                  harm=1, sign=(BURN, DOWN, POISON)[kind], shown=(times * 100, .4) if times else (share * 100, .03),
                  **more)


def regen(target, times, rounds=2, **more):
    return Effect(5, target, {0: 1, 9: times}, {9: .005}, rounds, sign=REGEN, shown=(times * 100, .5), **more)


def calm(target, amount, rounds=2, **more):
    """More or less anger at each turn."""
    return Effect(6, target, {1: 1, 9: amount}, {}, rounds, harm=int(amount < 0), sign=UP if amount > 0 else DOWN,
                  shown=(abs(amount), 0), **more)


def change(target, attribute, by, rounds=2, grow=0, **more):
    """Changes an attribute: attack, defence and health by a share, all others by an amount."""
    plain = attribute not in (HP, ATTACK, DEFENCE)
    shown = (abs(by) * (1 if attribute in (ANGER_GAIN, ENERGY) else 100), abs(grow) * 100)
    return Effect(13, target, {0: attribute, 3: 1, 10 if plain else 9: by}, {10 if plain else 9: grow}, rounds,
                  harm=int(by < 0), sign=UP if by > 0 else DOWN, shown=shown, **more)


def shield(target, share=0, rounds=2, times=0, against=EVERY_SPELL, **more):
    return Effect(16, target, {**flags(1, against), 9: times, 11: share}, {11: .0005} if share else {9: .01}, rounds,
                  sign=SHIELD, shown=(share * 100 or times * 100, .05 if share else 1), **more)


def reflect(target, share, rounds=FOREVER, most=.1, **more):
    return Effect(18, target, {0: 1, **flags(1), 9: share, 12: most}, {}, rounds, shown=(share * 100, 0), **more)


def wash(target, most=0, good=0, **more):
    """Removes debuffs of allies, or with `good` buffs of enemies."""
    return Effect(19, target, {0: 2 if good else 3, 9: most}, harm=good, **more)


def endure(target, uses, share, rounds=FOREVER, **more):
    return Effect(21, target, {0: 2, 1: uses, **flags(2), 6: 5, 9: 1, 10: -share}, {}, rounds, shown=(share * 100, 0),
                  **more)


def immune(target, controls, harms, rounds=2, **more):
    return Effect(22, target, {0: controls, 1: harms, 9: 1, 10: 1}, {}, rounds, sign=SHIELD if rounds < FOREVER else 0,
                  **more)


def hold(kind, target, chance=1.0, rounds=1, sign=STUN, args=None, **more):
    return Effect(kind, target, args, {}, rounds, harm=1, hold=1, sign=sign, chance=chance, shown=(chance * 100, 0),
                  **more)


def confuse(target, chance=1.0, sign=CHARMED, **more):
    return hold(23, target, chance, sign=sign, **more)


def stun(target, chance=1.0, sign=STUN, **more):
    return hold(24, target, chance, sign=sign, **more)


def silence(target, chance=1.0, **more):
    return hold(26, target, chance, sign=SILENT, args={3: 1}, **more)


def blind(target, chance=1.0, rounds=1, sign=DOWN, **more):
    return Effect(88, target, {}, {}, rounds, harm=1, sign=sign, chance=chance, shown=(chance * 100, 0), **more)


def energy(target, amount):
    return Effect(91, target, {9: amount}, harm=int(amount < 0), shown=(abs(amount), 0))


def tie(target, sign=BOUND, **more):
    """Neither the target nor the caster can act."""
    return hold(55, target, sign=sign, **more)


def swallow(target, **more):
    """The target leaves the field for a round: it can't act, and nobody can affect it."""
    return hold(92, target, sign=0, **more)


def disguise(target, figure, **more):
    return Effect(25, target, {0: figure}, {}, 1, harm=1, sign=4301, **more)


def lengthen(target, turns, **more):
    """Extends the crowd control on the target."""
    return Effect(87, target, {0: 2, 9: turns}, **more)


def taunt(target, **more):
    return Effect(49, target, {}, {}, 1, harm=1, sign=TAUNTED, **more)


def lure(target, whom, **more):
    """The attacks and skills of the target hit `whom`."""
    return Effect(38, target, {0: whom, 1: whom, 2: whom}, {}, 2, harm=1, sign=TAUNTED, **more)


def point_at(target, share, anger=300, **more):
    """All allies aim at the target and deal more damage to it. If it dies, the caster gets anger."""
    return Effect(66, target, {9: anger, 10: share}, {}, 2, harm=1, sign=TAUNTED, shown=(share * 100, 0), **more)


def stop_energy(target, rounds, **more):
    return Effect(85, target, {}, {}, rounds, harm=1, **more)


# --- more damage: for this spell, or with `trait` or rounds for all attacks

def by_own(attribute, times, grow=0, **more):
    """More damage, the more the caster has of an attribute."""
    return Effect(8, SELF, {1: attribute, 9: times}, {9: grow}, shown=(times * 100, grow * 100), **more)


def by_victims(attribute, times, **more):
    return Effect(9, SELF, {1: attribute, 9: times}, shown=(times * 100, 0), **more)


def plus_own(attribute, share, **more):
    return Effect(10, SELF, {0: attribute, 9: share}, shown=(share * 100, 0), **more)


def plus_victims(attribute, share, most=2, **more):
    """Adds a share of an attribute of the target, at most `most` times the attack."""
    return Effect(11, SELF, {0: attribute, 8: most, 9: share}, shown=(share * 100, 0), **more)


def plus_difference(attribute, share, **more):
    """Adds a share of the difference between caster and target."""
    return Effect(12, SELF, {0: attribute, 9: share}, shown=(share * 100, 0), **more)


def for_anger(cost, share):
    return Effect(77, SELF, {0: cost, 9: share}, shown=(share * 100, 0))


def for_life(share, back):
    """The caster loses a share of health, which is added to the damage `back` times."""
    return Effect(79, SELF, {0: 0, 9: share, 10: back}, shown=(share * 100, 0))


def against(vocations, share, target=SELF, rounds=0):
    """More damage against vocations: attack 1, defence 2, control 4, support 5."""
    return Effect(45, target, {n: share for n in vocations}, {}, rounds, shown=(share * 100, 0))


def against_front(share, target=SELF, rounds=0, grow=0):
    return Effect(74, target, {0: 2, 9: share}, {9: grow}, rounds, shown=(share * 100, grow * 100))


def against_held(share):
    return Effect(93, SELF, {9: share}, shown=(share * 100, 0))


def again(share, spells=EVERY_SPELL, most=5, **more):
    """More damage for each spell that hits the same target again."""
    return Effect(90, SELF, {**flags(2, spells), 9: share, 10: most}, shown=(share * 100, 0), **more)


def each_round(share, target=SELF, layer=BY_ROUND):
    return Effect(83, target, {**flags(2), 6: layer, 9: 0, 10: share}, shown=(abs(share) * 100, 0))


def pierce(chance, share):
    """Has a chance to ignore a share of the defence."""
    return Effect(110, SELF, {0: chance, **flags(1), 9: share}, shown=(chance * 100, 0))


def desperate(attribute, most):
    """Raises an attribute as health falls."""
    return Effect(44, SELF, {0: attribute, 1: 1, 9: most}, shown=(most * 100, 0))


def next_blows(target, uses, share, rounds=3):
    return Effect(48, target, {0: 2, 1: uses, **flags(2), 6: 5, 9: 1, 10: share}, {}, rounds, sign=UP,
                  shown=(share * 100, 0))


def by_company(attribute, each, rounds=0):
    """Raises an attribute for each ally who is alive."""
    first = 0 if attribute in (HP, ATTACK, DEFENCE) else 6      # arguments 1 to 6 are shares, 7 to 12 amounts
    return Effect(70, SELF, {0: attribute, **{first + n: each * n for n in range(1, 7)}}, {}, rounds,
                  sign=UP if rounds else 0, shown=(each * 100, 0))


def shared_gain(target, others, attribute, by, theirs, **more):
    """Changes an attribute of the target, and of `others` by a part of it."""
    return Effect(73, target, {0: others, 1: attribute, 2: attribute, 3: 2, 9: by, 11: theirs}, {}, 2,
                  sign=UP if by > 0 else DOWN, **more)


def crack(effect):
    """An effect on everybody whom the caster damages in this round."""
    return Effect(84, SELF, {9: effect}, {}, 1)


# --- less damage taken

def harden(most, grow=0):
    """The more damage the caster has taken in this round, the less the next hit does."""
    return Effect(51, SELF, {1: 1, 9: -most}, {9: -grow}, shown=(most * 100, grow * 100))


def while_well(share, target=SELF, rounds=0, over=.5):
    return Effect(75, target, {0: 0, 9: -share, 10: over}, {}, rounds, sign=SHIELD if target == SELF else 0,
                  shown=(share * 100, 0))


def change_while_low(target, attribute, by, under=.5, **more):
    return Effect(50, target, {1: attribute, 2: under, 10: by}, {}, 2, sign=SHIELD, **more)


def closing(first, each):
    """Much less damage, then `each` more in every round."""
    return Effect(78, SELF, {**flags(2), 6: 5, 9: -first, 10: each}, {}, 3, sign=SHIELD)


def umbrella(target, two, three, everybody):
    """Less damage from attacks with two, three or more targets."""
    return Effect(95, target, {1: -two, 2: -three, 3: -everybody, 6: 5}, {}, 2, sign=SHIELD)


def take_over(share, less):
    """Takes a share of the area damage to allies, reduced by `less`."""
    return Effect(76, SELF, {9: share, 10: -less}, shown=(share * 100, 0))


def guard(chance, less, rounds=0, **more):
    """Has a chance to take a hit for an ally, reduced by `less`."""
    return Effect(62, SELF, {9: chance, 10: -less}, {}, rounds, shown=(chance * 100, 0), **more)


def pay_by_anger(share, worth=.5):
    """Pays a share of the damage with anger. A thousand anger replace `worth` of the health."""
    return Effect(80, SELF, {0: worth, 1: share}, shown=(share * 100, 0))


def store(back):
    """Heals after two rounds by a share of the damage taken in them."""
    return Effect(65, SELF, {0: 0, 9: -back}, {}, 2, sign=SHIELD)


def suffer_again(target, share):
    """Repeats a share of the damage of this round at its end."""
    return Effect(65, target, {0: 1, 9: share}, {}, 1, harm=1, end=1)


def thorns(*effects, **more):
    """The caster doesn't act for a round but has these effects."""
    return Effect(94, SELF, {k + 1: effect for k, effect in enumerate(effects)}, {}, 1, **more)


def last_breath(share, times=1):
    return Effect(28, SELF, {0: 99, 1: times, 2: 1, 9: 1, 10: share}, shown=(share * 100, 0))


def slip_away(chance, cast):
    return Effect(96, SELF, {0: cast, 9: chance})


def untouchable(sign=SHIELD):
    return Effect(99, SELF, {}, {}, 1, sign=sign)


def hide():
    """The caster leaves the field for a round."""
    return Effect(92, SELF, {}, {}, 1)


def firm_shield(target, share, rounds, grow=0, **more):
    """Damage to shields counts only for a share."""
    return Effect(103, target, {9: share}, {9: grow}, rounds, shown=(share * 100, grow * 100), **more)


def thick_shield(target, times):
    """Multiplies what is left of a shield."""
    return Effect(104, target, {9: times}, {}, 2)


# --- healing

def fill(target, share, **more):
    """Heals by a share of the target's maximum health."""
    return Effect(86, target, {0: 1, 9: share}, shown=(share * 100, 0), **more)


def give_life(target, share, times):
    """The caster loses a share of health; the target gets it multiplied."""
    return Effect(98, target, {9: share, 10: times}, shown=(share * 100, 0))


def recover(share, every, grow=0):
    return Effect(5, SELF, {0: every, 11: share}, {11: grow}, FOREVER, shown=(share * 100, grow * 100))


def drain(target, share, rounds=2):
    """Heals by a share of the damage dealt."""
    return Effect(7, target, {**flags(1), 9: share}, {}, rounds, sign=REGEN, shown=(share * 100, 0))


def life_by_hitting(share, rounds=0):
    return Effect(105, SELF, {**flags(1), 10: share}, {}, rounds, shown=(share * 100, 0))


def life_when_hurt(share):
    return Effect(102, SELF, {**flags(1), 10: share}, shown=(share * 100, 0))


def loot(share):
    """Heals by a share of the maximum health of each enemy that the caster kills."""
    return Effect(82, SELF, {1: HP, 9: share}, shown=(share * 100, 0))


def last_gift(share, rounds=0, **more):
    """If the caster dies, the allies get a share of the caster's health."""
    return Effect(81, SELF, {0: COMPANIONS, 1: HP, 9: share}, {}, rounds, shown=(share * 100, 0), **more)


def link(target, share, **more):
    """The targets share damage and healing, and have more health."""
    return Effect(41, target, {9: share}, {}, 2, **more)


def for_linked(effect):
    return Effect(47, SELF, {0: effect})


def raise_last(share, **more):
    """Revives the ally who died last."""
    return Effect(27, SELF, {2: 1, 9: 1, 10: share, 12: -1}, **more)


def rise_again(share, after, rounds):
    return Effect(27, SELF, {0: after, 1: 1, 2: 1, 9: 1, 10: share, 12: 0}, {}, rounds, kept=1, sign=UP)


def summon(whom, attack, defence, life, others):
    """A new ally with shares of the caster's attributes."""
    return Effect(53, SELF, {0: 0, 1: 1, 2: whom, 3: 1, 9: attack, 10: defence, 11: life, 12: others})


# --- other damage

def by_weight(target, share, grow, **more):
    """Damage by a share of the caster's maximum health."""
    return Effect(60, target, {0: 0, 1: HP, 9: share}, {9: grow}, shown=(share * 100, grow * 100), **more)


def take_life(target, share, most, only_the_last=False, **more):
    """Removes a share of maximum health, at most `most` times the attack, whatever protects the target.

    only_the_last: kills whoever has no more than that share"""
    return Effect(72, target, {0: 4 if only_the_last else 3, 9: share, 10: most}, shown=(share * 100, 0), **more)


def put_out(target):
    return Effect(61, target)


def mark():
    """One more mark on the target, up to five. Use it with `at_end`."""
    return Effect(67, SELF, {0: 5, **{n: 2031 for n in range(1, 9)}}, {}, 4, harm=1)


def hurt_by_marks(target, of_life, of_attack, **more):
    """Damage for each mark: a share of maximum health, at most a share of the attack."""
    return Effect(68, target, {0: of_life, 1: of_attack}, shown=(of_attack * 100, 0), **more)


# --- triggers

def when_hitting(chance, effect):
    """Has a chance to put an effect on whoever the caster hits."""
    return Effect(106, SELF, {0: chance, **flags(1), 9: effect}, shown=(chance * 100, 0))


def when_done(effect):
    """An effect on the caster after each action."""
    return Effect(107, SELF, {0: 1, **flags(1), 9: effect}, shown=effect.shown)


def anger_when_done(amount, rounds=0, grow=0, **more):
    return Effect(108, SELF, {0: 1, **flags(1), 9: amount}, {9: grow}, rounds, shown=(amount, grow), **more)


def energy_when_done(amount, grow=0):
    return Effect(109, SELF, {0: 1, **flags(1), 9: amount}, {9: grow}, shown=(amount, grow))


def after_blows(target, effect, **more):
    """Adds an effect on whoever is hit by a normal attack. Other spells may begin with an ally."""
    return Effect(69, target, {0: 1, 1: effect}, {}, 2, sign=UP, shown=effect.shown, **more)


def while_low(share, effect):
    return Effect(101, SELF, {0: share, 2: effect})


def when_down_to(share, whom, effect):
    return Effect(29, SELF, {0: 5, 1: whom, 3: share, 6: effect, 9: 1})


def at_end(target, effect):
    """An effect on the target when the spell is over. There it replaces the same effect of the caster's other spells,
    so marks of all of them count together."""
    return Effect(29, target, {0: 6, 1: SELF, 6: effect, 9: 1}, harm=effect.harm)


def when_fallen(whom, effect, rounds):
    return Effect(29, SELF, {0: 4, 1: whom, 6: effect, 9: 1}, {}, rounds, kept=1)


def chase(strength):
    """Attacks again after each kill, with a share of the last damage."""
    return Effect(33, SELF, {0: 1, 1: 1, 2: 1, 3: 1, 4: 1, 9: strength, 10: 1, 11: 1})


def look_after(cast, under, pause):
    """Casts instead of the usual action when an ally has less health than `under`. pause: rounds until it can again"""
    return Effect(35, SELF, {0: 1, 1: 1, 2: pause, 3: 1, 4: cast, 9: 1, 10: under})


def hiccup(cast, chance, pause):
    """Has a chance to cast in each second while others act. pause: seconds after that"""
    return Effect(100, SELF, {0: chance, 1: pause, 2: cast})


def instead(cast, first, every, then, later):
    """Replaces the hero's special: the first time, then every n-th time.

    then, later: the same from a grade on, as (grade, first, every)"""
    return Effect(89, SELF, dict(enumerate((first, every, *then, *later))) | {9: cast})


def at_rounds(cast, first, every):
    """Casts at the end of some rounds. The schedule goes on when the caster uses the spell again."""
    return Effect(71, SELF, {0: 2, 1: first, 2: every, 9: cast}, {}, FOREVER, stack=2)


def charge(spell, turns, bears, rounds):
    """Waits some turns, then casts. Crowd control breaks it, and so does losing more health than `bears`."""
    return Effect(58, SELF, {1: spell, 2: 1, 9: bears, 10: turns}, {}, rounds, sign=UP)


def one_of(last, *casts):
    """Casts one of several spells: `casts` are (up to this probability, spell), `last` has the rest."""
    return Effect(39, SELF, dict(enumerate((last, *(part for pair in casts for part in pair)))))


def let_strike(target):
    return Effect(46, SELF, {0: target, 1: 1})


def infect(target, effect, chance, rounds, **more):
    """An effect that spreads to whoever the target hits."""
    return Effect(36, target, {1: effect, 9: chance}, {}, rounds, harm=1, **more)


def together(target, *effects, **more):
    """Effects for a turn that all hit the same targets, even if these are drawn at random."""
    return Effect(36, target, {k: effect for k, effect in enumerate(effects, 1)}, {}, 1, harm=1, **more)


def curse(target, effect):
    """An effect that lasts until the target casts a skill, at most four turns."""
    return Effect(56, target, {0: 0, 1: effect}, {}, 4, harm=1, sign=CURSED)


def thread(target, effect, **more):
    """An effect that comes when the target casts a skill within two turns."""
    return Effect(57, target, {0: 1, 1: effect}, {}, 2, harm=1, shown=effect.shown, **more)


def in_turn(effect, rounds):
    """An effect on another ally in each round, or on the caster if alone."""
    return Effect(59, SELF, {0: FRIEND, 1: effect, 6: 1, 7: SELF, 9: 1}, {}, rounds, shown=effect.shown)


# --- the rest

def halo():
    """Activates the strongest aura of each vocation."""
    return Effect(63, SELF, {}, {}, FOREVER, kept=1)


def grow_larger(by):
    return Effect(52, SELF, {0: by}, {}, 1)


def nothing(target=SELF):
    return Effect(0, target)


def afterglow():
    """Has no effect; stays for the whole fight."""
    return Effect(97, SELF, {}, {}, FOREVER)


def trait(effect):
    """Makes an effect permanent."""
    effect.rounds, effect.more = FOREVER, dict(effect.more, kept=1)
    return effect
