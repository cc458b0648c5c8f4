#pragma once
#include "vz/Screens.h"

/// For returning players: their former characters, and the prizes that wait for them.
inline constexpr vz::Screen<> CALL_BACK_VIEW{"CallBackView"};
