#pragma once
#include "server/Player.h"

namespace server {

/// As if the player had won every stage of the campaign with all stars.
void passAllStages(Player& player);

}
