#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> FETTER_VIEW{"FetterView"};
