#pragma once
#include "vz/Screens.h"

/// What is done (exchange, rebirth, quality ...) and with which kind of thing; from 1.
inline constexpr vz::Screen<int, int> RENASCENCE_VIEW{"RenascenceViewNew"};
