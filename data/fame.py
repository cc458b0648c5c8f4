"""Fame: sixty levels, each with a bonus to all attributes."""
from attributes import *
from hero_power import fighter
from rows import *

FROM, STEPS = 45, 60                    # the player level at which fame opens
KINDS = [ATTACK, DEFENCE, HEALTH, DEALS, TAKES_LESS]
RATE = .002


def steps():
    for level in range(1, STEPS + 1):
        attack, defence, health = fighter(FROM + (level - 1) * (100 - FROM) // (STEPS - 1), 1)
        values = [rounded(attack / 100), rounded(defence / 100), rounded(health / 100), RATE, RATE]
        yield Row(level=level, exp=10 + 10 * level, priority=20 * level, attr_class=KINDS,
                  attr_value=values)


def build():
    random_drop(445001, (1.0, [(10, letter, 1) for letter in range(2411, 2417)], FROM, 255))
    table('fame_info', steps())
