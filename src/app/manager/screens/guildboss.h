#pragma once
#include "app/manager/screens/rankings.h"

/// The lesson to look at, 0 for today's, and the rankings that were open over it before a duel.
inline constexpr vz::Screen<int64_t, RankingReturn> GVE_VIEW{"GveView"};
