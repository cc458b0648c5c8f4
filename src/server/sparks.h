#pragma once
#include "app/rules/sparks.h"
#include "server/Player.h"

namespace server {

/// What the spirit that a hero wears gives him, its jewels and talents included, and what the book gives everybody.
Gains spiritGains(Player& player, const msg::HeroRecord& hero);
/// The one that he wears, or none.
const msg::ElementSpriteRecord* spiritOf(Player& player, int64_t hero);

}
