#pragma once
#include "app/rules/friends.h"
#include "server/Player.h"

namespace server {

Relation relationOf(Player& player, int64_t other);

/// When the player was last online; 0 while signed in.
int64_t awaySince(Player& player);

}
