#pragma once
#include "message/common.pb.h"
#include <vector>

namespace table {
class ItemInfo;
}

// Rules of equipment that client and server share.

inline constexpr int ARTIFACT_SLOTS = 2, GEM_SOCKETS = 5; // of a hero, and of an artifact

/// The kind of a gem; an artifact can have one of each. 0 for an item that isn't a gem.
int64_t kindOfGem(int64_t gem);

/// The items for refining, the cheapest first.
std::vector<const table::ItemInfo*> getRefineConsume();
/// The experience that a piece needs for its next refining level; 0 at the highest.
int64_t refiningExpNeeded(const msg::HeroEquipRecord& equip);
void refine(msg::HeroEquipRecord& equip, int64_t experience);

/// Diamonds for undoing an awakening, by the level that is left afterwards.
int64_t getDownStarCost(int64_t toStar);
