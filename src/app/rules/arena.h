#pragma once
#include <cstdint>

inline constexpr int64_t ARENA_TOP = 10; // everybody sees these ranks; only the next few ranks can challenge them
inline constexpr int64_t ARENA_POINTS_WON = 2, ARENA_POINTS_LOST = 1; // for a fight
inline constexpr int64_t ARENA_POINTS_PER_BOX = 2; // for the first box, and again for each further one
