#pragma once
#include "vz/Screens.h"

/// The operators' activities of a festival: tasks, exchanges and sales.
inline constexpr vz::Screen<> FESTIVAL_ACTIVITY_VIEW{"FestivalActivityView"};
