#pragma once
#include "server/Player.h"

namespace server {

bool isPassed(Player& player, int64_t stage);
/// As if the player had won every stage of the campaign with all stars.
void passAllStages(Player& player);

}
