#pragma once
#include "vz/Screens.h"

/// What opens there: a point, the list of reports, or 0, nothing.
inline constexpr vz::Screen<int64_t> MINE_VIEW{"MineView"};
inline constexpr int64_t MINE_REPORTS = -1;

/// The week's best miners; it stands on the screen that made it.
inline constexpr vz::Screen<> MINE_RANK_VIEW{"MineRankView"};

/// One of the two teams that hold points. Its editor stands on the mines' screen and works with `app.mineModel`.
struct MineLine
{
    int64_t lineType = 0; // LINEUP_MINING_A or LINEUP_MINING_B
    int64_t mineId = 0;
    bool isFirst = false; // the point waits for this garrison
};
inline constexpr vz::Screen<MineLine> MINE_LINE_VIEW{"MineLineView"};
