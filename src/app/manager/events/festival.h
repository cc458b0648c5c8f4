#pragma once
#include "vz/Events.h"

/// An activity of the operators has begun or ended on a hub, `ActivityPlace`; 0: the festival as a whole.
inline constexpr vz::Event<int> UPDATE_FESTIVAL_OPEN_CHANGE_EVENT{"UPDATE_FESTIVAL_OPEN_CHANGE_EVENT"};
/// Something falls several times as often from now on, or no longer.
inline constexpr vz::Event<> UPDATE_N_ACTIVITY_TIP_EVENT{"UPDATE_N_ACTIVITY_TIP_EVENT"};
/// They have changed something: whoever shows it asks again.
inline constexpr vz::Event<> UPDATE_FESTIVAL_DATA_CHANGE_EVENT{"UPDATE_FESTIVAL_DATA_CHANGE_EVENT"};
