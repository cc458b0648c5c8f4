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
inline double toFourDecimals(double x)
{
    return std::floor(x * 10000) / 10000;
}

/// Converts to a whole number from -maximum to maximum. NaN becomes -maximum.
template<class Whole>
Whole clampedTo(double maximum, double x)
{
    if (!(x > -maximum))
        return static_cast<Whole>(-maximum);
    return static_cast<Whole>(x < maximum ? x : maximum);
}
/// Converts ticks, counts and codes.
inline int whole(double x)
{
    return clampedTo<int>(1e9, x);
}
/// Converts the entry of a table row.
inline int64_t entryOf(double x)
{
    return clampedTo<int64_t>(9e15, x);
}
/// Limits an entry in the same way as `entryOf`.
inline int64_t limitedEntry(int64_t entry)
{
    return entryOf(static_cast<double>(entry));
}

/// Up to 14 significant digits; whole numbers have no decimal point.
std::string numberText(double x);

}
