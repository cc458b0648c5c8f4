#pragma once
#include "server/Player.h"

namespace server {

/// The value of a fight attribute as the hero's record holds it; 0 for one that it lacks.
double attribute(const msg::HeroRecord& hero, int id);

/// Works out attributes, spells and power of every hero from the growth tables, and the player's power.
void grow(Player& player);
/// Of one hero alone, who may be a copy to see what he would become.
void grow(Player& player, msg::HeroRecord& hero);
/// Of a line-up.
int64_t powerOf(Player& player, const google::protobuf::RepeatedField<int64_t>& units);

}
