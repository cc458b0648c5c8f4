#pragma once
#include "app/manager/events/fight.h"

namespace table {
class StageInfo;
}

/// A fight of teams that the stage brings along, ours first; it goes the same way each time. Nothing is won by it.
FightParamPtr scriptedFight(const table::StageInfo& stage, int64_t fightType, int ownGroups = 1);

/// Tries out whom a stage shows.
void tryOut(int64_t stage, const WayBack& back);
