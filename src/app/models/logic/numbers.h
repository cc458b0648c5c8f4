#pragma once
#include <cmath>
#include <cstdint>
#include <string>

namespace logic {

/// To the nearest whole number, halves away from zero. Client and server must agree to the last bit.
inline double roundHalf(double x)
{
    return (x >= 0 ? 1 : -1) * std::floor(std::fabs(x) + 0.5);
}

/// Cut to four decimals, downward.
inline double truncate(double x)
{
    return std::floor(x * 10000) / 10000;
}

/// As a whole number for ticks, counts and codes; what no fight can use becomes the nearest that it can.
inline int whole(double x)
{
    constexpr double MOST = 1e9;
    return x > -MOST ? static_cast<int>(x < MOST ? x : MOST) : -static_cast<int>(MOST);
}

/// The same for the entry of a data row.
inline int64_t entryOf(double x)
{
    constexpr double MOST = 9e15;
    return x > -MOST ? static_cast<int64_t>(x < MOST ? x : MOST) : -static_cast<int64_t>(MOST);
}

/// Up to 14 significant digits, whole numbers without a point.
std::string numberText(double x);

}
