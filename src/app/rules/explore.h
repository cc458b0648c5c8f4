#pragma once
#include "app/manager/constants/activities.h"
#include <cstdint>
#include <vector>

namespace table {
class ExploreDropInfo;
class ExploreEventInfo;
}

// Rules of the exploration that client and server share.

inline constexpr int64_t EXPLORE_BOSS = 1; // the `class` of a boss among the finds
enum ExploreAttack : int { EXPLORE_NORMAL = 1, EXPLORE_SUPER };

/// Privileges: how many tickets can be bought a day, and whether automatic exploring is allowed.
inline constexpr int EXPLORE_PAPER_VIP_ENTRY = 1230, EXPLORE_AUTO_VIP_ENTRY = 1400;

/// Hours of the day, in seconds after midnight. They are the same for all servers, at UTC+8.
struct ExploreHours
{
    int64_t began_time = 0, end_time = 0;
};
ExploreHours exploreHours(ExploreBonus bonus);
/// Both ends are included.
bool isInExploreHours(ExploreBonus bonus, int64_t serverTime);
/// The second of the day in Taiwan, whose time these hours go by.
int64_t exploreTimeOfDay(int64_t serverTime);

/// The cost of an attack, in attack coins.
int64_t exploreFightCost(int64_t attack, int64_t serverTime);

int64_t exploreHealth(const table::ExploreEventInfo& boss, int64_t level);
double exploreAttackScale(int64_t level);
/// The highest level at which the boss has no more hit points than this; at least 1.
int64_t exploreLevelFor(const table::ExploreEventInfo& boss, double health);

/// The prizes for points at a player's level, sorted by points.
std::vector<const table::ExploreDropInfo*> exploreGoals(int64_t playerLevel);
