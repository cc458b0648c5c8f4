#pragma once
#include <cstdint>

// What screen and server both know of team stages.

inline constexpr int TEAM_SEATS = 3;
inline constexpr int TEAM_CARDS = 3; // after a win, of which each opens one

/// Twice a day everybody brings home double.
bool isTeamBonusNow(int64_t serverTime);

/// A refusal, as those of rooms.
inline constexpr int TEAM_STAGE_LOCKED = 14130;
