#pragma once
#include "server/Player.h"

namespace server {

/// To be called with each payment. Unlocks the prize for a day on which the player pays, and the gifts for buying
/// products of that price.
void unlockGiftsForPaying(Player& player, double money);

}
