#pragma once
#include "vz/Screens.h"

/// Everything that can be fought beside the campaign; and what several servers share of it.
inline constexpr vz::Screen<> ARENA_SELECT_VIEW{"ArenaSelectViewNew"};
inline constexpr vz::Screen<> CHALLENGE_SELECT_VIEW{"ChallengeSelectView"};

/// Points at one of its cards; 0 at none.
inline constexpr vz::Screen<int> PVP_SELECT_VIEW{"PVPSelectView"};
