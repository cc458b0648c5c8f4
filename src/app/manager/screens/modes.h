#pragma once
#include "vz/Screens.h"

/// All fights besides the campaign; and those between several servers.
inline constexpr vz::Screen<> ARENA_SELECT_VIEW{"ArenaSelectViewNew"};
inline constexpr vz::Screen<> CHALLENGE_SELECT_VIEW{"ChallengeSelectView"};

/// Takes the card to point at; 0: none.
inline constexpr vz::Screen<int> PVP_SELECT_VIEW{"PVPSelectView"};
inline constexpr int PVP_CARD_MINE = 2, PVP_CARD_HALVANE = 3;
