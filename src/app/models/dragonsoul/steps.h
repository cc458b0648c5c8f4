#pragma once

class RoleModel;

namespace msg {
class DragonCrystalRecord;
class DragonSoulRecord;
}

// What the player could do for his dragons now, with what he owns.

/// An empty hole waits for its item; with all holes filled, the whole soul waits for its next level.
bool canSoulRise(const RoleModel& role, const msg::DragonSoulRecord& soul);
bool canCrystalLevel(const RoleModel& role, const msg::DragonCrystalRecord& crystal);
/// Feeding counts too.
bool canCrystalStar(const RoleModel& role, const msg::DragonCrystalRecord& crystal);
