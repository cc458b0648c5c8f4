#pragma once
#include "app/manager/screens/rankings.h"

/// What was open in the exploration screen before a fight.
struct ExploreReturn
{
    int64_t boss_id = 0, boss_level = 0; // the boss of the fight; 0: none
    bool isFromList = false;             // false: from the boss's own panel
    /// `NoFight`: there was none, or it couldn't be shown.
    enum Outcome { NoFight, Won, Lost } outcome = NoFight;
    bool isReplay = false;
    RankingReturn rankings = {};
    bool isOlder = false; // opened from the older screen
};
inline constexpr vz::Screen<ExploreReturn> EXPLORE_VIEW{"ExploreViewNew"};
/// The older version. Only the developers' tools still open it.
inline constexpr vz::Screen<ExploreReturn> OLDER_EXPLORE_VIEW{"ExploreView"};
