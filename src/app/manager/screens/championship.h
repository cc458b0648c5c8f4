#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> TOP_FIGHT_VIEW{"TopFightView"};
/// The levels of the championship. A tap beside the panel closes it, unless the argument is true.
inline constexpr vz::Screen<bool> TOP_FIGHT_LEVEL_VIEW{"TopFightLevelView"};
