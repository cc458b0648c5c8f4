#pragma once
#include <cstdint>

// Rules of the championship that client and server share.

namespace championship {

inline constexpr int64_t COIN = 309401; // item
inline constexpr int64_t FIGHTS_A_DAY = 5;
inline constexpr int64_t WON = 40, LOST = 20; // points

inline constexpr int64_t OPENS_AT = 9, CLOSES_AT = 23; // on the first and the last day of a season

/// A season lasts a week. There are no fights in the night at its end. Times are server time.
struct Season
{
    int64_t from = 0, to = 0;

    int64_t fightsFrom() const { return from + OPENS_AT * 3600; }
    int64_t fightsTo() const { return to - (24 - CLOSES_AT) * 3600; }
    bool isOpen(int64_t now) const { return fightsFrom() <= now && now <= fightsTo(); }
};

}
