#pragma once
#include "server/Player.h"

namespace server {

/// What the player has done, for the tasks of the opening carnival. Kinds are the `TASK_*` numbers.
void countCarnival(Player& player, int64_t kind, int64_t times, int64_t argument);

}
