#pragma once
#include "app/manager/constants/activities.h"
#include <cstdint>
#include <vector>

namespace table {
class ExploreDropInfo;
class ExploreEventInfo;
}

// What screen and server both know of the exploration.

inline constexpr int64_t EXPLORE_BOSS = 1; // class of a find
enum ExploreAttack : int { EXPLORE_NORMAL = 1, EXPLORE_SUPER };

/// Privileges: how many tickets can be bought a day, and whether exploring may go on by itself.
inline constexpr int EXPLORE_PAPER_VIP_ENTRY = 1230, EXPLORE_AUTO_VIP_ENTRY = 1400;

/// Hours of the day, in seconds after midnight. They are the same for all servers, so they count at UTC+8.
struct ExploreHours
{
    int64_t began_time = 0, end_time = 0;
};
ExploreHours exploreHours(ExploreBonus bonus);
/// The first and the last second belong to them.
bool isInExploreHours(ExploreBonus bonus, int64_t serverTime);
int64_t exploreTimeOfDay(int64_t serverTime);

/// Attack coins.
int64_t exploreFightCost(int64_t attack, int64_t serverTime);

/// Hit points of a boss at a level.
int64_t exploreHealth(const table::ExploreEventInfo& boss, int64_t level);
/// How much harder he hits.
double exploreForce(int64_t level);
/// The highest level at which he has no more than so many; 1 at least.
int64_t exploreLevelFor(const table::ExploreEventInfo& boss, double health);

/// What points earn for a player of that level, the fewest first.
std::vector<const table::ExploreDropInfo*> exploreAwards(int64_t level);
