#pragma once
#include "vz/Screens.h"

/// Which of rebirth, quality, transform and so on, and the choice within it; from 1.
inline constexpr vz::Screen<int, int> RENASCENCE_VIEW{"RenascenceViewNew"};
