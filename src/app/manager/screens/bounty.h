#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> BOUNTY_VIEW{"BountyView"};
