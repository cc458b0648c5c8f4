#pragma once
#include <cstdint>

inline constexpr int64_t ARENA_TOP = 10; // the ranks that everybody sees, and only the next few may challenge
