#pragma once
#include "server/Player.h"

namespace server {

/// The highest level of heroes at the player's own level.
int64_t heroLevelCap(Player& player);
/// Adds experience and the levels that it brings, up to the cap. Returns how many levels.
int64_t addHeroExperience(Player& player, msg::HeroRecord& hero, int64_t experience);
/// The same for all heroes of the main line-up, and for the player.
void addLineupExperience(Player& player, int64_t forEachHero, int64_t forPlayer);
/// A piece of a hero's equipment, to be changed; null when there is none.
msg::HeroEquipRecord* equipOf(Player& player, int64_t hero, int64_t position);
/// Empties the places for the items that the next star needs.
void clearStarItems(msg::HeroRecord& hero);
}
