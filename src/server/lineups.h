#pragma once
#include "server/Player.h"

namespace server {

/// A saved line-up by its id, empty at first. The main one is 0.
msg::LineupRecord& lineupOf(Player& player, int64_t entry);
/// The same to look at: where there is none, none is made.
const msg::LineupRecord& savedLineup(Player& player, int64_t entry);
/// The one that fights: who has never put a team together for a mode goes there with his main one.
const msg::LineupRecord& fightingLineup(Player& player, int64_t entry);
/// As its editor is told of it: with the levels of all team spells, which the line-ups share.
msg::LineupRecord withSpells(Player& player, msg::LineupRecord lineup, int64_t entry);

using Heroes = google::protobuf::RepeatedField<int64_t>;
/// False for what can't be: heroes whom he hasn't got, more than his level allows, a spell that is locked.
bool setLineup(Player& player, int64_t entry, const Heroes& units, const Heroes& supers, int64_t spell);

}
