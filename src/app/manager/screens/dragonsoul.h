#pragma once
#include "vz/Screens.h"

/// Takes the tab; 2: the crystals.
inline constexpr vz::Screen<int> DRAGON_SOUL_VIEW{"DragonSoulView"};
