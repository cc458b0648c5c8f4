#pragma once
#include "message/battlefield.pb.h"
#include "vz/Events.h"

/// The player has a place on a battlefield: in a new one, or where he already is.
inline constexpr vz::Event<msg::BattleField> BATTLE_MATCH_SUCCESS_NOTIFY{"BATTLE_MATCH_SUCCESS_NOTIFY"};

/// Where the joystick points.
struct RockerDirection
{
    double x = 0, y = 0; // together no longer than 1
    int64_t moveNum = 0; // frames since it last turned
    int64_t frame = 0;
};
inline constexpr vz::Event<RockerDirection> ROCKER_DIRECTION_CHANGE{"ROCKER_DIRECTION_CHANGE"};
