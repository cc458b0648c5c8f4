#pragma once
#include <cmath>
#include <cstdint>
#include <string>

namespace logic {

/// Rounds to the nearest whole number, halves away from zero. Client and server must get exactly the same result.
inline double roundHalf(double x)
{
    return (x >= 0 ? 1 : -1) * std::floor(std::fabs(x) + 0.5);
}

/// Rounds down to four decimals.
inline double truncate(double x)
{
    return std::floor(x * 10000) / 10000;
}

/// Converts to int, for ticks, counts and codes. Clamps numbers that are too large, and NaN.
inline int whole(double x)
{
    constexpr double MAXIMUM = 1e9;
    return x > -MAXIMUM ? static_cast<int>(x < MAXIMUM ? x : MAXIMUM) : -static_cast<int>(MAXIMUM);
}

/// The same for the entry of a table row.
inline int64_t entryOf(double x)
{
    constexpr double MAXIMUM = 9e15;
    return x > -MAXIMUM ? static_cast<int64_t>(x < MAXIMUM ? x : MAXIMUM) : -static_cast<int64_t>(MAXIMUM);
}

/// Up to 14 significant digits; whole numbers have no decimal point.
std::string numberText(double x);

}
