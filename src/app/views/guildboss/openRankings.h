#pragma once
#include "app/manager/screens/rankings.h"

namespace guildboss {

/// Opens the rankings: members by damage, guilds by stages. After a duel that began there they reopen as they were.
void openRankings(const RankingReturn& shown = {});

}
