#pragma once
#include <cstdint>

// The largest amounts of a request. Screens don't offer more.

inline constexpr int64_t MAX_AT_ONCE = 9999;  // of an item
inline constexpr int64_t GOODS_AT_ONCE = 999; // of a store
inline constexpr int SPARKS_AT_ONCE = 50;     // spirits to take apart, and as many of their jewels
inline constexpr int64_t FLIP_TICKETS_AT_ONCE = 100;
inline constexpr int64_t ALL_LEVELS = 5; // as a piece's new level: raises all pieces of its hero, as far as possible
