#pragma once
#include "server/Player.h"

namespace server {

/// The power of the strongest line-up that the player has had lately. That of the present one would bring weak
/// opponents to everybody who takes heroes out for a moment.
int64_t recentPower(Player& player);

}
