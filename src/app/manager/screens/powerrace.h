#pragma once
#include "app/manager/screens/rankings.h"

/// Takes the player card to open again after a duel.
inline constexpr vz::Screen<RankingReturn> POWER_RANKING_VIEW{"PowerRankingView"};
