"""Ways in which heroes grew in earlier versions: runes, and the levels of their spirit."""
from pace import fighter
from rows import *

RUNES = list(range(26011, 26017))
ATTRIBUTES = 4                          # of each rune
STARS = 6
SPIRITS = [('鬥志', 20, 2001), ('膽量', 30, 3001), ('耐性', 32, 1001), ('默契', 40, 2001)]
LEVELS = 30


def build():
    # A full set of six stars each, and a spirit at its highest, are worth a tenth of a hero each
    attack, defence, health = fighter(45, 1)
    kinds, values = [2001, 3001, 1001], [attack / 10, defence / 10, health / 10]
    table('rune_info', 'item position attr_class attr_value star_stone',
          [(item, place, kinds, [float(nice(value * 3 / (len(RUNES) * ATTRIBUTES * STARS))) for value in values], 20) for place, item in enumerate(RUNES)])
    rise = [float(nice(value / LEVELS)) for value in values]
    table('magic_info', 'entry name quality attr_class arg arg_add',
          [(place, words(name), quality, kind, 0.0, rise[kinds.index(kind)]) for place, (name, quality, kind) in enumerate(SPIRITS, 1)])
    table('magic_levelup_info', 'level exp', [(level, [nice(400 * level ** 1.4 * (1 + place / 4)) for place in range(len(SPIRITS))]) for level in range(1, LEVELS + 1)])
