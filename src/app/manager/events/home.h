#pragma once
#include "vz/Events.h"
#include <cstdint>

/// The player wants to use a function: the home screen knows which screen that is.
inline constexpr vz::Event<int64_t> OPEN_FUNCTION{"OPEN_FUNCTION"};
