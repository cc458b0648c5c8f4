#pragma once
#include "vz/Screens.h"

/// Takes the function (exchange, rebirth, quality and so on) and the kind of thing, both from 1.
inline constexpr vz::Screen<int, int> RENASCENCE_VIEW{"RenascenceViewNew"};
