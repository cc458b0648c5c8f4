#pragma once
#include "vz/Screens.h"

/// A story by its number and part, and what comes after it.
inline constexpr vz::Screen<int64_t, std::string, std::function<void()>> CG_PANEL{"CGPanel"};
