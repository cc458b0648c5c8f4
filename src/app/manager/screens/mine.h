#pragma once
#include "vz/Screens.h"

/// Takes what to open in it: a point, MINE_REPORTS, or 0 for nothing.
inline constexpr vz::Screen<int64_t> MINE_VIEW{"MineView"};
inline constexpr int64_t MINE_REPORTS = -1;

/// The week's ranking. It belongs to the screen that created it.
inline constexpr vz::Screen<> MINE_RANK_VIEW{"MineRankView"};

/// Edits one of the two teams that occupy points. It needs the mines' screen below it, and works with
/// `app.mineModel`.
struct MineLine
{
    int64_t lineType = 0; // LINEUP_MINING_A or LINEUP_MINING_B
    int64_t mineId = 0;
    bool isFirst = false; // the point is occupied when this team is saved
};
inline constexpr vz::Screen<MineLine> MINE_LINE_VIEW{"MineLineView"};
