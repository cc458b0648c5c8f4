#pragma once

class RoleModel;

namespace msg {
class DragonCrystalRecord;
class DragonSoulRecord;
}

// Which upgrades of dragon souls and crystals the player can afford now.

/// Whether an empty hole can be filled or, when all are full, the soul can reach its next level.
bool canUpgradeSoul(const RoleModel& role, const msg::DragonSoulRecord& soul);
bool canLevelUpCrystal(const RoleModel& role, const msg::DragonCrystalRecord& crystal);
/// Whether the crystal can get star experience or, when it has enough, its next star.
bool canStarUpCrystal(const RoleModel& role, const msg::DragonCrystalRecord& crystal);
