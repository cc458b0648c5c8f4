#pragma once
#include "message/common.pb.h"
#include <vector>

namespace table {
class ItemInfo;
}

// The pieces that every hero wears, as screen and server both count them.

inline constexpr int ARTIFACT_SLOTS = 2, GEM_SOCKETS = 5; // of a hero, and of an artifact

/// An artifact takes one gem of each kind; 0 for what is none.
int64_t kindOfGem(int64_t gem);

/// The grit that polishes them, the plainest first.
std::vector<const table::ItemInfo*> getRefineConsume();
/// What a piece still has to learn before its next level of polish; 0 at the highest.
int64_t refiningLeft(const msg::HeroEquipRecord& equip);
void refine(msg::HeroEquipRecord& equip, int64_t experience);

/// Diamonds for taking one awakening back, by the level that is left.
int64_t getDownStarCost(int64_t toStar);
