#pragma once
#include "vz/Screens.h"

/// What was open in the exploration when a fight began.
struct ExploreReturn
{
    int64_t boss_id = 0, boss_level = 0; // who was fought; 0: nobody
    bool isFromList = false;             // else he stood there alone
    enum Outcome { Cancelled, Won, Lost } outcome = Cancelled;
    bool isReplay = false;

    /// A duel from the rankings: with whom.
    struct Duel
    {
        int64_t rank_type = 0, owner = 0, district = 0;
    } duel = {};
};
inline constexpr vz::Screen<ExploreReturn> EXPLORE_VIEW{"ExploreViewNew"};
