#pragma once
#include "vz/Screens.h"

/// Takes the ranking to show, such as RANKING_ABILITY; 0: the first.
inline constexpr vz::Screen<int64_t> RANKING_VIEW{"RankingView"};

/// The state of a mode's rankings before a duel. The screen below them gets it back afterwards and opens them again.
struct RankingReturn
{
    int64_t rank_type = 0;
    int64_t owner = 0, district = 0; // the player whose card was open
    bool isRobot = false;
};

/// The older rankings by gathered items, and which of them opens first.
struct ResRankParam
{
    int selectIndex = 1; // place of its tab, from 1
    int selectId = 0;    // or the ranking's own number, from 1
};
inline constexpr vz::Screen<ResRankParam> RES_RANK_VIEW{"ResRankView"};
