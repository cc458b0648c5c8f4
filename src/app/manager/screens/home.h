#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> HOME_VIEW{"HomeView"};

/// Describes a locked function and how it is unlocked.
inline constexpr vz::Screen<int64_t> FUNCTION_ADVANCE_PANEL{"FunctionAdvancePanel"};
