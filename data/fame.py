"""What heroes are remembered for: sixty steps, each of which grants a little of one attribute."""
from pace import fighter
from rows import *

FROM, STEPS = 45, 60                    # the player's level at which it begins
KINDS = [2001, 3001, 1001, 26001, 27001]
RATE = .002


def steps():
    for level in range(1, STEPS + 1):
        attack, defence, health = fighter(FROM + (level - 1) * (100 - FROM) // (STEPS - 1), 1)
        values = [nice(attack / 100), nice(defence / 100), nice(health / 100), RATE, RATE]
        yield level, 10 + 10 * level, 20 * level, KINDS, [float(value) for value in values]


def build():
    lots(445001, (1.0, [(10, letter, 1) for letter in range(2411, 2417)], FROM, 255))
    table('fame_info', 'level exp priority attr_class attr_value', steps())
