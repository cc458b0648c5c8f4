#pragma once
#include "message/common.pb.h"
#include <vector>

namespace table {
class ArtifactInfo;
class ItemInfo;
}

// Rules of equipment that client and server share.

inline constexpr int EQUIP_SLOTS = 4, ARTIFACT_SLOTS = 2, STAR_ITEMS = 4; // of a hero
inline constexpr int WEAPON_SLOT = 0; // weapons are awakened by a table of their own
inline constexpr int GEM_SOCKETS = 5; // of an artifact

/// Whether an artifact can only be used up for others.
bool isMaterial(const table::ArtifactInfo& artifact);
/// The price in diamonds for turning an artifact into another one of the same quality; 0 if that isn't possible.
int64_t artifactTransferCost(int64_t quality);
/// Whether an artifact has this socket, from 0. Better ones have more.
bool hasSocket(const table::ArtifactInfo& artifact, int64_t socket);

/// The kind of a gem, whatever its size; an artifact can have one of each. 0 for no gem.
int64_t kindOfGem(int64_t gem);

/// The items that equipment is refined with, the cheapest first.
std::vector<const table::ItemInfo*> getRefineConsume();
/// The experience that a piece needs for its next refining level; 0 at the highest.
int64_t refiningExpNeeded(const msg::HeroEquipRecord& equip);
/// Adds experience, and the refining levels that it brings. What is left at the highest level is lost.
void refine(msg::HeroEquipRecord& equip, int64_t experience);

/// Diamonds for undoing an awakening, by the level that is left afterwards.
int64_t getDownStarCost(int64_t toStar);
