#pragma once
#include <cstdint>
#include <vector>

namespace table {
class SpellInfo;
}

/// A spell that a whole team casts, and the player's level that opens it.
struct TeamSpell
{
    const table::SpellInfo* spell;
    int64_t level;
};

/// In the order in which they open.
std::vector<TeamSpell> getTeamSpells();
