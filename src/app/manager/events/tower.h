#pragma once
#include "app/rules/displayInfo.h"
#include "message/common.pb.h"
#include "vz/Events.h"
#include <vector>

/// The state of the endless tower has changed, and why.
struct TowerUpdate
{
    enum Kind { Asked, Reset, Bought, Swept };
    Kind kind = Asked;
    Prizes prizes; // of a sweep
};
inline constexpr vz::Event<TowerUpdate> UPDATE_INFINITE_VIEW{"UPDATE_INFINITE_VIEW"};
/// A drum was used: the next fight is easier.
inline constexpr vz::Event<> DRUM_SUCCESS{"DRUM_SUCCESS"};
