#pragma once
#include <cstdint>

namespace table {
class TeamstageInfo;
}

// What screen and server both know of team stages.

inline constexpr int TEAM_SEATS = 3;
inline constexpr int TEAM_CARDS = 3; // after a win, of which each opens one

inline constexpr int TEAM_TURNS = 3; // groups of enemies on each road

/// The power of the strongest enemies there: a player with as much can hold his road.
int64_t teamStagePower(const table::TeamstageInfo& stage);

/// A refusal, as those of rooms.
inline constexpr int TEAM_STAGE_LOCKED = 14130;
