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

/// All team spells, sorted by the level that unlocks them.
std::vector<TeamSpell> getTeamSpells();
