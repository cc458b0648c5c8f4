#pragma once
#include "app/manager/screens/explore.h"

namespace explore {

/// Opens the day's rankings by damage and by points, with their prizes. After a duel they reopen as they were, over
/// `screenBelow`.
void openRankings(const RankingReturn& shown, const vz::Screen<ExploreReturn>& screenBelow = EXPLORE_VIEW);

}
