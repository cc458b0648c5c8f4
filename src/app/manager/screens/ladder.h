/*
 * Declares the ladder's PVP screen, which takes no state from its caller.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> LADDER_PVP_VIEW{"LadderPVPView"};
