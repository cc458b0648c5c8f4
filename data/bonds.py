"""Bonds between heroes, and the handbook of heroes and monsters."""
import collections

import people
from attributes import *
from people import HERO_OF
from rows import *

# The texts with the names of all bonds, in the order of the list
NAMES = [*range(3007123, 3007172), *range(3007176, 3007185), *range(9500945, 9500948), *range(9504174, 9504177),
         *range(91000001, 91000007), *range(91100134, 91100140)]
# By how much each level of a bond raises the attack; several partners share it
GROWTH = [150, 225, 450, 675, 900, 1500, 2100, 2700, 3450, 4200, 4950, 6075]
# What bonds give of other attributes instead of one point of attack
PART = {ATTACK: 1, DEFENCE: .5, HEALTH: 10, DEALS: .000005, TAKES_LESS: .000005}


def bonds():
    """What bonds raise: the first what the vocation needs, the second health, the third damage or protection."""
    seen = collections.Counter()
    for number, bond in zip(NAMES, read_list('bonds'), strict=True):
        owner = HERO_OF[bond.owner]
        fights = owner.vocation in (people.ATTACK, people.CONTROL)
        seen[owner.id] += 1
        kind = {1: {people.DEFEND: DEFENCE, people.SUPPORT: HEALTH}.get(owner.vocation, ATTACK),
                2: TAKES_LESS if bond.id == 407500 else HEALTH,
                3: DEALS if fights else TAKES_LESS}[seen[owner.id]]
        yield bond.id, number, owner.id, bond.name, [HERO_OF[name].id for name in bond.partners.split(' ')], kind


def steps():
    """What each level of a bond asks for and gives."""
    number = 0
    for entry, _, hero, _, partners, kind in bonds():
        pad = [0] * (3 - len(partners))         # each column has room for three
        for level in range(len(GROWTH) + 1):
            number += 1
            top = level == len(GROWTH)          # there is no next level
            value = 0 if top else round(GROWTH[level] * PART[kind] / len(partners), 4)
            yield Row(entry=number, fetter=entry, level=level, hero=partners + pad,
                      cond_class=[1] * len(partners) + pad, cond_value=[0 if top else level + 1] * len(partners) + pad,
                      attr_class=[kind] * len(partners) + pad, attr_value=[value] * len(partners) + [0] * len(pad))


ATTRIBUTES = {'attack': ATTACK, 'defence': DEFENCE, 'health': HEALTH}
WHO_GAINS = people.WORDS['vocation'] | {'everybody': 0}
PLACES = {'stage': 61, 'pagoda': 100, 'guild': 204}


def build():
    together = set_text(3007173, '夥伴走得越遠，他就越有力氣。')
    table('fetter_info', [Row(entry=entry, name=set_text(number, name), hero=hero, desc=together)
                          for entry, number, hero, name, _, _ in bonds()])
    table('fetter_upgrade_info', steps())
    table('pokedex_hero', [Row(hero_entry=HERO_OF[gain.hero].id, attr_class=[gain.attribute, 0],
                               attr_value=[gain.amount, 0], vocation=gain.who)
                           for gain in read_list('known', attribute=ATTRIBUTES, who=WHO_GAINS)])
    table('pokedex_total',
          [Row(num=min(len(people.HEROES), 5 * k), attr_class=[ATTACK_SHARE, DEFENCE_SHARE, HEALTH_SHARE],
               attr_value=[100] * 3, des=20900 + k) for k in range(1, 9)])
    monsters = {monster.name: monster.id for monster in people.MONSTERS}
    table('pokedex_npc', [Row(hero_entry=monsters[met.monster], args=as_json([[met.where, met.number]]))
                          for met in read_list('met', where=PLACES)])
