#pragma once
#include "app/manager/events/fight.h"

namespace table {
class StageInfo;
}

/// A fight between the teams that a stage names, the first `ownGroups` of them on the player's side. Its random numbers
/// are fixed, so it goes the same way unless the player acts differently. It has no prizes.
FightParamPtr scriptedFight(const table::StageInfo& stage, int64_t fightType, int ownGroups = 1);

/// Opens a fight in which the player can try out heroes: those of the stage.
void openTryOut(int64_t stage, const ReturnTarget& back);
