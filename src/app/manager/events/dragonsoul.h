#pragma once
#include "vz/Events.h"
#include <cstdint>

/// A crystal has been picked from those that lie in no hole, to be taken apart.
inline constexpr vz::Event<int64_t> DRAGON_CRYSTAL_CHOOSE{"DRAGON_CRYSTAL_CHOOSE"};
