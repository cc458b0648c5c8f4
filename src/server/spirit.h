#pragma once
#include "app/rules/spirit.h"
#include "server/Player.h"

namespace server {

/// The attributes that the hero's spirit adds, its jewels and talents included, and those that the book adds to every
/// hero.
AttributeBonuses spiritBonuses(Player& player, const msg::HeroRecord& hero);
/// The spirit that a hero wears, or null.
const msg::ElementSpriteRecord* spiritOf(Player& player, int64_t hero);

}
