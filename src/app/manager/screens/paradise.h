#pragma once
#include "vz/Screens.h"

/// The tower of a thousand lamps, inside or outside, wherever the player is.
inline constexpr vz::Screen<> PARADISE_VIEW{"ParadiseView2"};
