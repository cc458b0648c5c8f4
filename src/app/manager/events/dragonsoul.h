#pragma once
#include "vz/Events.h"
#include <cstdint>

/// The player has chosen an unused crystal, to take it apart.
inline constexpr vz::Event<int64_t> DRAGON_CRYSTAL_CHOOSE{"DRAGON_CRYSTAL_CHOOSE"};
