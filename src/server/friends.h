#pragma once
#include "server/Player.h"

namespace server {

/// How another player is related to this one.
enum class Relation : int64_t { Stranger = 0, Asked, HasAsked, Friend, Black };
Relation relationOf(Player& player, int64_t other);

/// When the player was last online; 0 while signed in.
int64_t awaySince(Player& player);

}
