#pragma once
#include "vz/Screens.h"

/// For players who come back: who they were, and what was kept for them.
inline constexpr vz::Screen<> CALL_BACK_VIEW{"CallBackView"};
