#pragma once
#include "app/views/battle/BattleBG.h"

/// Adds the background of a fight behind everything on a full-screen node. It is higher than in the fight, because the
/// lower part of such screens is covered with cards.
void addBattleground(vz::Node& on, const battle::BackgroundOptions& ground);
