#pragma once
#include "server/Player.h"

namespace server {

/// Notes that the player has got the prizes of a day, a week or a round with this mail. False when that has happened
/// before: a clock that was ahead ends a period early, and once it is right the period ends again.
bool markPaid(Player& player, int64_t mail, int64_t period);

}
