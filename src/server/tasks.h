#pragma once
#include "server/Player.h"

namespace server {

/// Features say what the player has done, and tasks count it. Kinds are the `TASK_*` numbers.
void count(Player& player, int64_t kind, int64_t times = 1, int64_t argument = 0);

}
