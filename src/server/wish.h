#pragma once
#include "server/Player.h"

namespace server {

/// Counts what the player has done, for today's tasks of the wish tree. Actions are the `TASK_*` numbers, and
/// ENERGY_SPENT.
void countForWishTree(Player& player, int64_t action, int64_t times);

}
