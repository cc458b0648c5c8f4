"""Upgrades of earlier versions: runes, and the magic levels."""
from attributes import *
from hero_power import ATTACKER, fighter
from rows import *

RUNES = list(range(26011, 26017))
ATTRIBUTES = 4                          # of each rune
STARS = 6
# Name, quality and grade of the hero that opens it, what it raises
SPIRITS = [('鬥志', 20, ATTACK), ('膽量', 30, DEFENCE), ('耐性', 32, HEALTH), ('默契', 40, ATTACK)]
LEVELS = 30


def build():
    # A full set of runes is worth a tenth of a hero, and so are all magic levels
    attack, defence, health = fighter(45, ATTACKER)
    kinds, values = [ATTACK, DEFENCE, HEALTH], [attack / 10, defence / 10, health / 10]
    # Only one in three attributes on runes is of the same kind
    each_star = [rounded(value * 3 / (len(RUNES) * ATTRIBUTES * STARS)) for value in values]
    table('rune_info',
          [Row(item=item, position=place, attr_class=kinds,
               attr_value=each_star, star_stone=20) for place, item in enumerate(RUNES)])
    rise = [rounded(value / LEVELS) for value in values]
    table('magic_info',
          [Row(entry=place, name=add_text(name), quality=quality, attr_class=kind, arg_add=rise[kinds.index(kind)])
           for place, (name, quality, kind) in enumerate(SPIRITS, 1)])
    table('magic_levelup_info',
          [Row(level=level, exp=[rounded(400 * level ** 1.4 * (1 + place / 4)) for place in range(len(SPIRITS))])
           for level in range(1, LEVELS + 1)])
