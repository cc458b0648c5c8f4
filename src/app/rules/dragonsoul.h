#pragma once
#include "app/rules/attributes.h"
#include "message/login.pb.h"
#include <optional>

// Rules of dragon souls and dragon crystals that client and server share.

inline constexpr int SOULS = 4, SOUL_HOLES = 8, CRYSTAL_HOLES = 5;

/// The next hole to fill, from 0; empty when the soul can be awakened.
std::optional<int> nextHole(const msg::DragonSoulRecord& soul);
/// The bonuses of the last awakening and of the holes filled since.
AttributeBonuses bonusesOf(const msg::DragonSoulRecord& soul);

AttributeBonuses bonusesOf(const msg::DragonCrystalRecord& crystal);

struct CrystalHoles
{
    int64_t open = 0;
    int64_t nextLevel = 0; // player level at which the next one opens; 0: never
};
CrystalHoles crystalHoles(int64_t playerLevel);

/// How much experience a crystal can take at this player level.
int64_t experienceRoom(const msg::DragonCrystalRecord& crystal, int64_t playerLevel);
/// Adds experience, and the levels that it brings. The caller adds no more than `experienceRoom` allows.
void addExperience(msg::DragonCrystalRecord& crystal, int64_t experience);

/// How many times the food is given when the player feeds a crystal for its next star. 0: there isn't enough for once.
int64_t starFeedings(const msg::DragonCrystalRecord& crystal, int64_t food);
