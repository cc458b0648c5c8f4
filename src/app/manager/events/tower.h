#pragma once
#include "app/rules/things.h"
#include "message/common.pb.h"
#include "vz/Events.h"
#include <vector>

/// The endless tower has a new state, and what brought it.
struct TowerUpdate
{
    enum Kind { Asked, Reset, Bought, Swept };
    Kind kind = Asked;
    Prizes prizes; // of a sweep
};
inline constexpr vz::Event<TowerUpdate> UPDATE_INFINITE_VIEW{"UPDATE_INFINITE_VIEW"};
/// A drum has been beaten: the next fight is easier.
inline constexpr vz::Event<> DRUM_SUCCESS{"DRUM_SUCCESS"};
