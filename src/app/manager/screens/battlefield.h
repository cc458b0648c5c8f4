#pragma once
#include "message/battlefield.pb.h"
#include "vz/Screens.h"

/// Finds a battlefield for the player, or returns to the current one.
inline constexpr vz::Screen<> LEGEND_VIEW{"LegendView"};
/// The battlefield. Takes its server's address and the key to enter.
inline constexpr vz::Screen<msg::BattleField> LEGEND_OF_EMPIRE_VIEW{"LegendOfEmpireView"};
