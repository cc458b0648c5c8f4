#pragma once
#include "server/Player.h"

namespace server {

/// The highest level of heroes at the player's own level.
int64_t heroLevelCap(Player& player);
/// Experience, with the levels that it brings; none once the hero has reached the cap.
void teach(Player& player, msg::HeroRecord& hero, int64_t experience);
/// The same for all with whom he travels, and himself.
void teachAll(Player& player, int64_t forEachHero, int64_t forPlayer);
/// Now and then a blow at a hero's things does the work of two.
bool isLuckyBlow(Player& player);

}
