#pragma once
#include "server/Player.h"

namespace server {

/// Notes that a player is paid for a day, a week or a round by that letter. False when he has been: a clock that was
/// ahead has ended it early, and once the clock is right it ends again.
bool isPaidFirst(Player& player, int64_t letter, int64_t period);

}
