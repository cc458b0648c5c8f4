#pragma once
#include <cstdint>

/// The race for power ends at that second of its last day.
inline constexpr int64_t POWER_RACE_ENDS = 77400;
