#pragma once
#include "message/battlefield.pb.h"
#include "vz/Events.h"

/// The player gets a place on a battlefield: on a new one, or on the one that they are already on.
inline constexpr vz::Event<msg::BattleField> BATTLE_MATCH_SUCCESS_NOTIFY{"BATTLE_MATCH_SUCCESS_NOTIFY"};

/// The joystick's direction.
struct RockerDirection
{
    double x = 0, y = 0; // a vector of length 1 at most
    int64_t moveNum = 0; // frames since it last turned
    int64_t frame = 0;
};
inline constexpr vz::Event<RockerDirection> ROCKER_DIRECTION_CHANGE{"ROCKER_DIRECTION_CHANGE"};
