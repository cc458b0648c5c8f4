#pragma once
#include "message/login.pb.h"
#include <map>
#include <optional>

// What dragon souls and dragon crystals are worth and what they can take, as screen and server both count it.

inline constexpr int SOULS = 4, SOUL_HOLES = 8, CRYSTAL_HOLES = 5;

/// What attributes gain, by their classes.
using Gains = std::map<int64_t, double>;

/// The hole, from 0, that has to be filled next; none when the soul only waits to be awakened.
std::optional<int> nextHole(const msg::DragonSoulRecord& soul);
/// What it had at its last awakening, and the holes filled since.
Gains gainsOf(const msg::DragonSoulRecord& soul);

/// A crystal works as soon as it lies in a hole.
Gains gainsOf(const msg::DragonCrystalRecord& crystal);

struct CrystalHoles
{
    int64_t open = 0;
    int64_t nextLevel = 0; // at which one more opens; 0 for never
};
CrystalHoles crystalHoles(int64_t level);

/// How much experience a crystal can take before the player himself has to rise.
int64_t appetiteOf(const msg::DragonCrystalRecord& crystal, int64_t playerLevel);
/// With no more than that.
void feed(msg::DragonCrystalRecord& crystal, int64_t experience);
