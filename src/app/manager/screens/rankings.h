#pragma once
#include "vz/Screens.h"

/// The kind that it opens with, RANKING_ABILITY and so on; 0 the first.
inline constexpr vz::Screen<int64_t> RANKING_VIEW{"RankingView"};

/// What a mode's rankings showed when a duel began: the screen below them takes it, and opens them again.
struct RankingReturn
{
    int64_t rank_type = 0;
    int64_t owner = 0, district = 0; // whose card
    bool isRobot = false;
};

/// Rankings by what players gather, as they were once: the tab from 1, or the kind that stands there.
struct ResRankParam
{
    int selectIndex = 1;
    int selectId = 0;
};
inline constexpr vz::Screen<ResRankParam> RES_RANK_VIEW{"ResRankView"};
