"""Fame: sixty levels, each with a bonus to all attributes."""
from attributes import *
from hero_power import ATTACKER, fighter
from rows import *

FROM, STEPS = 45, 60                    # the player level at which fame opens
KINDS = [ATTACK, DEFENCE, HEALTH, DEALS, TAKES_LESS]
RATE = .002


def steps():
    for level in range(1, STEPS + 1):
        attack, defence, health = fighter(FROM + (level - 1) * (100 - FROM) // (STEPS - 1), ATTACKER)
        values = [rounded(attack / 100), rounded(defence / 100), rounded(health / 100), RATE, RATE]
        yield Row(level=level, exp=10 + 10 * level, priority=20 * level, attr_class=KINDS,
                  attr_value=values)


def build():
    letters = range(2411, 2417)         # of thanks, for each kind of hero
    random_drop(445001, (1.0, [(10, letter, 1) for letter in letters], FROM, NO_LIMIT))
    table('fame_info', steps())
