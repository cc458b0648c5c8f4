"""Attribute classes, as `attr_class` columns hold them."""

HEALTH, ATTACK, DEFENCE = 1001, 2001, 3001
HEALTH_SHARE, ATTACK_SHARE, DEFENCE_SHARE = 1002, 2002, 3002    # percentages of the above, in ten-thousandths
HEALTH_EXTRA, ATTACK_EXTRA, DEFENCE_EXTRA = 1003, 2003, 3003    # flat bonuses, which the percentages don't raise
ANGER, ENERGY = 10001, 18001                                   # at the start of a fight
CRIT, ANTI_CRIT, BLOCK, ANTI_BLOCK = 20001, 21001, 23001, 24001  # probabilities
DEALS, TAKES_LESS = 26001, 27001                                # more damage dealt, less damage taken
