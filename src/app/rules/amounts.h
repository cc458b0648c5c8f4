#pragma once
#include <cstdint>

// The largest amounts of a request. Screens don't offer more.

inline constexpr int64_t MAX_AT_ONCE = 9999;  // of an item
inline constexpr int64_t GOODS_AT_ONCE = 999; // of a store
inline constexpr int SPIRITS_AT_ONCE = 50;    // of spirits, or of their jewels, to take apart
inline constexpr int64_t FLIP_TICKETS_AT_ONCE = 100;

/// Requested as the new level of a piece of equipment, it raises all pieces of the hero as far as the gold allows.
inline constexpr int64_t ALL_PIECES = 5;
