#pragma once
#include "message/battlefield.pb.h"
#include "vz/Screens.h"

/// Looks for a battlefield, or leads back to the one where the player is.
inline constexpr vz::Screen<> LEGEND_VIEW{"LegendView"};
/// The battlefield itself, with its server and the key to it.
inline constexpr vz::Screen<msg::BattleField> LEGEND_OF_EMPIRE_VIEW{"LegendOfEmpireView"};
