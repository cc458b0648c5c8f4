#pragma once
#include "vz/Screens.h"

/// The kind that it opens with, RANKING_ABILITY and so on; 0 the first.
inline constexpr vz::Screen<int64_t> RANKING_VIEW{"RankingView"};
