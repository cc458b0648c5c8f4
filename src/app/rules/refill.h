#pragma once
#include "app/config/tables.h"
#include "app/manager/constants/items.h"

/// The amount up to which an item, such as energy, refills with time; 0 for items that don't.
inline int64_t refillLimit(int64_t item)
{
    return item == ITEM_ENERGY_ENTRY     ? 120
           : item == ITEM_VITALITY_ENTRY ? 60
           : item == ITEM_EXPLORE_FIGHT  ? setting("EXPLORE_ATTACK_COIN_MAX_NUM")
                                         : 0;
}
