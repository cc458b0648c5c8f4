#pragma once
#include "server/Player.h"

namespace server {

/// What another player is to one.
enum class Relation : int64_t { Stranger = 0, Asked, HasAsked, Friend, Black };
Relation relationOf(Player& player, int64_t other);

/// When he was last here; 0 while he is.
int64_t awaySince(Player& player);

}
