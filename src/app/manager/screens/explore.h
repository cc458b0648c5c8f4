#pragma once
#include "app/manager/screens/rankings.h"

/// What was open in the exploration when a fight began.
struct ExploreReturn
{
    int64_t boss_id = 0, boss_level = 0; // who was fought; 0: nobody
    bool isFromList = false;             // else he stood there alone
    enum Outcome { Cancelled, Won, Lost } outcome = Cancelled;
    bool isReplay = false;
    RankingReturn rankings = {};
    bool isOlder = false; // it was the older screen
};
inline constexpr vz::Screen<ExploreReturn> EXPLORE_VIEW{"ExploreViewNew"};
/// As it was before. Only the developers' tools still lead there.
inline constexpr vz::Screen<ExploreReturn> OLDER_EXPLORE_VIEW{"ExploreView"};
