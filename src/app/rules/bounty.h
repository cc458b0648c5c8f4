#pragma once
#include <cstdint>

inline constexpr int64_t TOP_BOUNTY = 4; // quality
