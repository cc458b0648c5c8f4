#pragma once
#include "app/rules/dragonsoul.h"
#include "server/growth.h"

namespace server {

/// Gives the player letters of thanks for heroes; none below the level at which they can be used.
void giveThankLetters(Player& player, int64_t letters);
AttributeBonuses fameBonusesOf(Player& player, int64_t hero);
}
