#pragma once
#include "server/growth.h"

namespace server {

/// Whom heroes have helped writes to one kind of them, as soon as the player can hand letters on.
void thank(Player& player, int64_t letters);
/// What a hero's fame makes him stronger by.
std::vector<std::pair<int64_t, double>> fameOf(Player& player, int64_t hero);

}
