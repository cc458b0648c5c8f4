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
};
inline constexpr vz::Screen<ExploreReturn> EXPLORE_VIEW{"ExploreViewNew"};
