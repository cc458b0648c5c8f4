"""How strong the heroes of a diligent player are at each player level. All monsters are computed from it."""
from equipment import GIVES, NEED as GEAR, curve
from heroes import base_attributes

# player levels at which heroes reach grades 1, 2, 3 ...
GRADES = [5, 17, 29, 39, 46, 52, 58, 65, 72, 80, 89, 98]
# A factor for all other upgrades: stars, breakthroughs, bonds, talents, artifacts, dragons, spirits
OTHER_UPGRADES = curve((1, 1), (30, 1), (40, 1.15), (50, 1.5), (60, 2), (70, 2.7), (80, 3.6), (90, 4.7), (100, 6))
RATES = curve((1, .12), (30, .2), (60, .55), (100, 1.4))  # what critical hits, blocks and the like add to the power


# How much stronger simulated players are than that (`players` prints their power day by day)
PLAYERS_FACTOR = curve((1, 1), (8, 1.05), (12, 1.5), (100, 1.5))


def grade(level):
    return sum(level >= need for need in GRADES)


def fighter(level, vocation):
    """Attack, defence and health of a hero."""
    base, rise = base_attributes(vocation, 2 if level < 25 else 3, grade(level))
    values = [base[k] + rise[k] * level for k in range(3)]
    quality = sum(level >= need + 3 for need in GEAR[:-1]) if level > 5 else 0
    attack, growth = curve((0, 16), (7, 830), (16, 5500)), curve((0, 2), (7, 16), (16, 32))
    strengthened = 1.5 * level if level >= 4 else 0
    for classes, shares in GIVES:
        for kind, share in zip(classes, shares):
            if kind:
                values[{2: 0, 3: 1, 1: 2}[kind // 1000]] += (attack(quality) + growth(quality) * strengthened) * share
    return [v * OTHER_UPGRADES(level) for v in values]


def rival(level, vocation):
    """Attack, defence and health of an equal opponent."""
    return [v * PLAYERS_FACTOR(level) for v in fighter(level, vocation)]


def power(level, vocation=1):
    attack, defence, health = rival(level, vocation)
    return (health * .45 + attack * 4 + defence * 3) * (1 + RATES(level))


if __name__ == '__main__':
    for level in (1, 2, 3, 5, 8, 10, 15, 20, 25, 30, 35, 40, 50, 60, 70, 80, 90, 100):
        print(level, [round(v) for v in fighter(level, 1)], round(6 * power(level)))
