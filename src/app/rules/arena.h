#pragma once
#include <cstdint>

inline constexpr int64_t ARENA_TOP = 10; // everybody sees these ranks; only the next few ranks can challenge them
