#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> TOP_FIGHT_VIEW{"TopFightView"};
/// The steps of the mountain. A tap beside them closes it, unless told otherwise.
inline constexpr vz::Screen<bool> TOP_FIGHT_LEVEL_VIEW{"TopFightLevelView"}; // ignoreMaskClick
