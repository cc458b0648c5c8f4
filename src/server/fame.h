#pragma once
#include "server/growth.h"

namespace server {

/// Gives the player letters of thanks for heroes, from the level on at which they can be used.
void giveThankLetters(Player& player, int64_t letters);
/// The attributes that a hero's fame adds.
std::vector<std::pair<int64_t, double>> fameOf(Player& player, int64_t hero);

}
