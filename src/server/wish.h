#pragma once
#include "server/Player.h"

namespace server {

/// What the player has done, for the tasks of the wish tree. Kinds are the `TASK_*` numbers, and ENERGY_SPENT.
void countWishes(Player& player, int64_t kind, int64_t times);

}
