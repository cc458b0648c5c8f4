#pragma once
#include "app/rules/spirit.h"
#include "server/Player.h"

namespace server {

/// The attributes that the hero's spirit adds, its jewels and talents included.
AttributeBonuses spiritBonuses(Player& player, const msg::HeroRecord& hero);
/// Those that the book of spirits adds to every hero.
AttributeBonuses spiritBookBonuses(Player& player);
/// The spirit that a hero wears, or null.
const msg::ElementSpriteRecord* spiritOf(Player& player, int64_t hero);

}
