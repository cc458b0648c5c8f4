#pragma once
#include "vz/Events.h"

/// An activity of the operators has begun or ended. Carries the hub that shows it, one of `ActivityPlace`, or
/// `WHOLE_FESTIVAL`.
inline constexpr vz::Event<int> UPDATE_FESTIVAL_OPEN_CHANGE_EVENT{"UPDATE_FESTIVAL_OPEN_CHANGE_EVENT"};
inline constexpr int WHOLE_FESTIVAL = 0;
/// Multiplied drops have begun or ended.
inline constexpr vz::Event<> UPDATE_N_ACTIVITY_TIP_EVENT{"UPDATE_N_ACTIVITY_TIP_EVENT"};
/// The operators have changed an activity. Screens that show it request it again.
inline constexpr vz::Event<> UPDATE_FESTIVAL_DATA_CHANGE_EVENT{"UPDATE_FESTIVAL_DATA_CHANGE_EVENT"};
