#pragma once
#include <cstdint>

namespace table {
class TeamstageInfo;
}

// Rules of team stages that client and server share.

inline constexpr int TEAM_SEATS = 3;
inline constexpr int TEAM_CARDS = 3; // after a win; each player opens one

inline constexpr int TEAM_TURNS = 3; // groups of enemies on each road

/// What has happened to a member of a room. A ghost is a copy of a player, on a seat of its own.
enum class TeamMember : int64_t { Joined = 1, Left, Ready, NotReady, Kicked, Ghost };

/// The power of the strongest enemies of a stage. A player with as much can hold a road.
int64_t teamStagePower(const table::TeamstageInfo& stage);

/// An error code, like those of rooms.
inline constexpr int TEAM_STAGE_LOCKED = 14130;
