/*
 * Ties the battle screen to the fight parameters it must be opened with.
 */
#pragma once
#include "app/manager/events/fight.h"
#include "vz/Screens.h"

inline constexpr vz::Screen<FightParamPtr> BATTLE_VIEW{"BattleView"};
