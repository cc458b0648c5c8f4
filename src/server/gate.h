#pragma once
#include "server/Feature.h"

namespace server {

/// 0 when the player may send that, or the code that refuses what belongs to a function which is closed for him.
/// Questions are free.
int refusalOf(Player& player, const Message& request, const Handler& handler);

}
