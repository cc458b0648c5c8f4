#pragma once
#include <cstdint>

// How much one request may ask for. Screens offer no more.

inline constexpr int64_t MOST_AT_ONCE = 9999;    // of one thing
inline constexpr int64_t GOODS_AT_ONCE = 999;    // of a store
inline constexpr int SPARKS_AT_ONCE = 50;        // to be broken up, and as many gems of theirs
inline constexpr int64_t FLIP_TICKETS_AT_ONCE = 100;
inline constexpr int64_t ALL_LEVELS = 5; // as a piece's new level: all that its hero wears, as far as he may and can pay
