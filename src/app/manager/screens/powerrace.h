#pragma once
#include "app/manager/screens/rankings.h"

/// Whose card is to be seen again after a duel.
inline constexpr vz::Screen<RankingReturn> POWER_RANKING_VIEW{"PowerRankingView"};
