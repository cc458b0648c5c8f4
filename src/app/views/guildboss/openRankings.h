#pragma once
#include "app/manager/screens/rankings.h"

namespace guildboss {

/// Opens the rankings: members by damage, guilds by stages.
void openRankings(const RankingReturn& shown = {});

}
