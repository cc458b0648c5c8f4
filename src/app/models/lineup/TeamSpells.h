#pragma once
#include <cstdint>
#include <vector>

namespace table {
class SpellInfo;
}

/// A team's spell, and the player level that unlocks it.
struct TeamSpell
{
    const table::SpellInfo* spell;
    int64_t level;
};

/// Sorted by that level.
std::vector<TeamSpell> getTeamSpells();
