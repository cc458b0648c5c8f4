#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> HOME_VIEW{"HomeView"};

/// What a function offers that is still locked, and what opens it.
inline constexpr vz::Screen<int64_t> FUNCTION_ADVANCE_PANEL{"FunctionAdvancePanel"};
