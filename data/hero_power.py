"""How strong the heroes of a diligent player are at each player level. All monsters are computed from it."""
from attributes import ATTACK, DEFENCE, HEALTH
from equipment import GIVES, NEED as GEAR, WEAPON_ATTACK, WEAPON_GROWTH, curve
from heroes import base_attributes

# player levels at which heroes reach grades 1, 2, 3 ...
GRADES = [5, 17, 29, 39, 46, 52, 58, 65, 72, 80, 89, 98]
# A factor for all other upgrades: stars, breakthroughs, bonds, talents, artifacts, dragons, spirits
OTHER_UPGRADES = curve((1, 1), (30, 1), (40, 1.15), (50, 1.5), (60, 2), (70, 2.7), (80, 3.6), (90, 4.7), (100, 6))
# What critical hits, blocks and the like add to the power
RATES = curve((1, .12), (30, .2), (60, .55), (100, 1.4))
# How much stronger simulated players are than that (`players` prints their power day by day)
PLAYERS_FACTOR = curve((1, 1), (8, 1.05), (12, 1.5), (100, 1.5))
PLACES = {ATTACK: 0, DEFENCE: 1, HEALTH: 2}     # in what `fighter` returns
ATTACKER = 1                                    # a vocation


def grade(level):
    return sum(level >= need for need in GRADES)


def fighter(level, vocation):
    """Attack, defence and health of a hero."""
    base, rise = base_attributes(vocation, 2 if level < 25 else 3, grade(level))
    values = [base[k] + rise[k] * level for k in range(3)]
    quality = sum(level >= need + 3 for need in GEAR[:-1])      # players upgrade it some levels later than they could
    strengthened = 1.5 * level if level >= 4 else 0             # from the level that opens it
    attack = WEAPON_ATTACK(quality) + WEAPON_GROWTH(quality) * strengthened
    for classes, shares in GIVES:
        for kind, share in zip(classes, shares):
            if kind:
                values[PLACES[kind]] += attack * share
    return [v * OTHER_UPGRADES(level) for v in values]


def rival(level, vocation):
    """Attack, defence and health of an equal opponent."""
    return [v * PLAYERS_FACTOR(level) for v in fighter(level, vocation)]


def plain_power(attack, defence, health):
    """The power without critical hits, blocks and the like."""
    return health * .45 + attack * 4 + defence * 3


def power(level, vocation=ATTACKER):
    return plain_power(*rival(level, vocation)) * (1 + RATES(level))


def strong_enough(team):
    """The first player level at which six heroes have this power."""
    return next((level for level in range(1, 100) if 6 * power(level) >= team), 100)


if __name__ == '__main__':
    for level in (1, 2, 3, 5, 8, 10, 15, 20, 25, 30, 35, 40, 50, 60, 70, 80, 90, 100):
        print(level, [round(v) for v in fighter(level, ATTACKER)], round(6 * power(level)))       # of a team
