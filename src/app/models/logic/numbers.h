#pragma once
#include <cmath>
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

/// Up to 14 significant digits, whole numbers without a point.
std::string numberText(double x);

}
