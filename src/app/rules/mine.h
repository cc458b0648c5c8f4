#pragma once
#include "app/manager/constants/fights.h"

/// Who holds a point of the mines: its guards, a player, or nobody.
enum MineStatus : int64_t { MINE_GUARDED, MINE_OCCUPIED, MINE_FREE };

/// The line-ups of the two teams that can each hold a point.
inline constexpr int64_t MINE_LINEUPS[] = {LINEUP_MINING_A, LINEUP_MINING_B};
