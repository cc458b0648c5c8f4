#pragma once
#include "app/config/Setting.h"
#include <cstdint>

// Rules of escorts that client and server share.

inline constexpr int64_t ESCORTS_A_DAY = 3, ROBBERIES_A_DAY = 3;
inline constexpr int64_t BEST_GOODS = 4;       // quality
inline constexpr int64_t BEST_GOODS_COST = 50; // diamonds for the best goods at once
/// The price of the next draw of goods. `counter` is the number of free draws left; below 0 it counts the paid ones.
inline int64_t priceOfDraw(const std::vector<Setting::Numbers>& prices, int64_t counter)
{
    return counter > 0 ? 0 : priceOf(prices, 1 - counter);
}
