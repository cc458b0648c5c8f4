"""Who is stronger for knowing whom, and the book of everybody whom the company has met."""
from people import HEROES
from rows import *

NAMES = [*range(3007123, 3007172), *range(3007176, 3007185), *range(9500945, 9500948), *range(9504174, 9504177), *range(91000001, 91000007), *range(91100134, 91100140)]
GROWTH = [150, 225, 450, 675, 900, 1500, 2100, 2700, 3450, 4200, 4950, 6075]
ATTACK, DEFENCE, HEALTH, DEALS, TAKES_LESS = 2001, 3001, 1001, 26001, 27001
PART = {ATTACK: 1, DEFENCE: .5, HEALTH: 10, DEALS: .000005, TAKES_LESS: .000005}


def bonds():
    """The first bond gives what the owner lives by, the second health, the third better blows or a thicker skin."""
    people = {hero[1]: hero for hero in HEROES}
    seen = {}
    for number, line in zip(NAMES, read('bonds.txt')):
        entry, owner, name, partners = line.split('\t')
        hero, vocation = people[owner][0], people[owner][3]
        place = seen[owner] = seen.get(owner, 0) + 1
        kind = {1: {1: ATTACK, 2: DEFENCE, 3: HEALTH, 4: ATTACK}[vocation], 2: HEALTH, 3: DEALS if vocation in (1, 4) else TAKES_LESS}[place]
        if entry == '407500':
            kind = TAKES_LESS
        yield int(entry), number, hero, name, [people[partner][0] for partner in partners.split(' ')], kind


def steps():
    number = 0
    for entry, _, hero, _, partners, kind in bonds():
        pad = [0] * (3 - len(partners))
        for level in range(13):
            number += 1
            top = level == 12
            value = 0.0 if top else round(GROWTH[level] * PART[kind] / len(partners), 4)
            yield (number, entry, level, partners + pad, [1] * len(partners) + pad, [0 if top else level + 1] * len(partners) + pad, [kind] * len(partners) + pad, [value] * len(partners) + [0.0] * len(pad))


# What the company gains by knowing a hero: attribute, value, who gains it (0 everybody)
KNOWN = '''4011 2001 600 0; 3141 2001 600 0; 3051 2001 600 0; 3081 2001 600 0; 3021 2001 300 0; 3131 2001 300 1; 3161 2001 300 1; 3201 2001 300 1; 3061 3001 150 2; 3101 3001 150 2; 3121 3001 300 0; 3041 1001 1500 3;
3111 1001 1500 3; 3151 1001 3000 0; 3071 2001 300 4; 3091 2001 300 4; 3011 2001 100 1; 2091 2001 300 1; 2021 3001 50 2; 2071 3001 50 2; 1031 3001 50 2; 2011 1001 500 3; 2081 1001 1500 3; 2061 1001 500 3;
2101 1001 500 3; 3031 2001 100 4; 2031 2001 100 4; 2041 2001 300 4; 1021 2001 100 4; 1011 1001 1500 3; 3271 2001 300 1; 4201 2001 300 1; 4301 1001 1500 4; 4401 3001 150 2'''

# Where a monster is met first: 61 a stage, 100 a floor of the tower, 204 the guild's instance
MET = '''9011 61,10020; 9031 61,16010; 9041 61,14020; 9051 100,140; 9061 100,6; 9071 61,12020; 9081 100,140; 9092 61,11070; 9101 61,18050; 9111 61,16060; 9121 61,13030; 9151 61,11050; 8192 61,12060; 9091 61,18080;
8011 61,15070; 8021 61,16020; 8031 61,17100; 8041 61,23090; 8051 61,18030; 8061 61,23090; 8071 61,19070; 8091 61,15010; 8101 61,16100; 8191 61,19010; 7011 61,10010; 7021 61,17080; 7031 204,1; 3291 61,16090;
7111 61,28090; 3281 61,15020; 7091 61,11020; 7061 61,10010; 7051 61,11060'''


def build():
    together = say(3007173, '夥伴走得越遠，兩個人都越有力氣。')
    table('fetter_info', 'entry name hero desc', [(entry, say(number, name), hero, together) for entry, number, hero, name, _, _ in bonds()])
    table('fetter_upgrade_info', 'entry fetter level hero cond_class cond_value attr_class attr_value', steps())
    known = [list(map(int, row.split())) for row in KNOWN.split(';')]
    table('pokedex_hero', 'hero_entry attr_class attr_value vocation', [(hero, [kind, 0], [float(value), 0.0], who) for hero, kind, value, who in known])
    table('pokedex_total', 'num attr_class attr_value des', [(min(len(HEROES), 5 * k), [2002, 3002, 1002], [100.0] * 3, 20900 + k) for k in range(1, 9)])
    table('pokedex_npc', 'hero_entry args special_spell', [(int(hero), '[[%s]]' % place, 0) for hero, place in (row.split() for row in MET.split(';'))])
