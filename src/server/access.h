#pragma once
#include "server/Feature.h"

namespace server {

/// Whether the player has the level that a function needs. Also true for 0 and others that the tables don't have.
bool hasLevelFor(Player& player, int64_t function);
/// 0 when the function is open for the player, or the error code.
int accessError(Player& player, int64_t function);

/// 0 when the player may send this request, or the error code when its function is still locked for him. Read-only
/// requests are always allowed.
int accessError(Player& player, const Message& request, const Handler& handler);

}
