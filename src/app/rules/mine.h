#pragma once
#include <cstdint>

/// Who holds a point of the mines: its guards, a player, or nobody.
enum MineStatus : int64_t { MINE_GUARDED, MINE_OCCUPIED, MINE_FREE };
