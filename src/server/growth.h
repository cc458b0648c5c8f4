#pragma once
#include "server/Player.h"

namespace server {

/// Fight attributes have ids from 1. A hero's record has a value only for those that the hero has.
inline constexpr int MAX_ATTRIBUTE_ID = 63;
bool hasAttribute(const msg::HeroRecord& hero, int id);
/// The value of a fight attribute in a hero's record; 0 when it is missing.
double attribute(const msg::HeroRecord& hero, int id);

/// Computes attributes, spells and power of all heroes from the growth tables, and the player's power.
void updateStrength(Player& player);
/// The same for one hero, or for a copy of one, to see what an upgrade would bring.
void updateStrength(Player& player, msg::HeroRecord& hero);
/// The power of a line-up, in which 0 is an empty place.
int64_t powerOf(Player& player, const google::protobuf::RepeatedField<int64_t>& units);

}
