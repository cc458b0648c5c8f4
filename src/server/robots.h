#pragma once
#include "server/Player.h"

namespace server {

/// Somebody made up: as strong as the player, or as a player of that level, with other heroes. The same seed gives the
/// same company.
std::shared_ptr<Player> robotLike(Player& player, uint64_t seed, int64_t level = 0);

}
