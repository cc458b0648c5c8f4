#pragma once
#include "server/Player.h"

namespace server {

/// A saved line-up by its id, empty at first. The main one is 0.
msg::LineupRecord& lineupOf(Player& player, int64_t entry);
/// The one that fights: who has never put a team together for a mode goes there with his main one.
const msg::LineupRecord& fightingLineup(Player& player, int64_t entry);

}
