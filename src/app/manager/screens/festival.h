#pragma once
#include "vz/Screens.h"

/// What the operators have planned for the town: tasks, exchanges and sales round a feast.
inline constexpr vz::Screen<> FESTIVAL_ACTIVITY_VIEW{"FestivalActivityView"};
