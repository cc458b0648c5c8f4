#pragma once
#include "vz/Screens.h"

/// For players who come back.
inline constexpr vz::Screen<int> CALL_BACK_VIEW{"CallBackView"};
