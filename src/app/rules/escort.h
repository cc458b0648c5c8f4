#pragma once
#include "app/config/Setting.h"
#include <cstdint>

// What screen and server both know of escorts.

inline constexpr int64_t ESCORTS_A_DAY = 3, ROBBERIES_A_DAY = 3;
inline constexpr int64_t BEST_GOODS = 4;       // quality
inline constexpr int64_t BEST_GOODS_COST = 50; // diamonds, for the fullest load at once
/// The counter tells the free draws that are left; below 0, those that were paid for.
inline int64_t priceOfDraw(const std::vector<Setting::Numbers>& prices, int64_t counter)
{
    return counter > 0 ? 0 : priceOf(prices, 1 - counter);
}
