#pragma once
#include "server/Player.h"

namespace server {

/// A saved line-up by its id, for changing; created empty on first use. The main one is 0.
msg::LineupRecord& lineupOf(Player& player, int64_t entry);
/// The same for reading; empty when none was saved.
const msg::LineupRecord& savedLineup(Player& player, int64_t entry);
/// The line-up that fights in a mode: the main one, as long as the player has saved none for it.
const msg::LineupRecord& fightingLineup(Player& player, int64_t entry);
/// The line-up as the client's editor expects it: with the levels of all team spells, which the line-ups share.
msg::LineupRecord withSpells(Player& player, msg::LineupRecord lineup, int64_t entry);

using Heroes = google::protobuf::RepeatedField<int64_t>;
/// Saves a line-up. False when it is invalid: heroes that the player doesn't have, more than the level allows, or a
/// locked spell.
bool setLineup(Player& player, int64_t entry, const Heroes& units, const Heroes& supers, int64_t spell);

}
