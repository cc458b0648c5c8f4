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
    constexpr double MOST = 1e9;
    return x > -MOST ? static_cast<int>(x < MOST ? x : MOST) : -static_cast<int>(MOST);
}

/// The same for the entry of a table row.
inline int64_t entryOf(double x)
{
    constexpr double MOST = 9e15;
    return x > -MOST ? static_cast<int64_t>(x < MOST ? x : MOST) : -static_cast<int64_t>(MOST);
}

/// Up to 14 significant digits; whole numbers have no decimal point.
std::string numberText(double x);

}
