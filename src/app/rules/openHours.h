#pragma once
#include "app/rules/championship.h"
#include "app/rules/halvane.h"

// When the contests can be fought.

namespace modes {

/// The championship rests in the night that ends its week.
inline bool isTopFightOpen(const vz::Date& date)
{
    constexpr int SUNDAY = 0, MONDAY = 1;
    return !(date.week == SUNDAY && date.hour >= championship::CLOSES_AT) &&
           !(date.week == MONDAY && date.hour < championship::OPENS_AT);
}

enum class MineHours { Open, Counting, Closed };
/// After the last hour the ranking is counted for some minutes. Whoever holds a point at night goes on holding it.
inline MineHours mineHours(const vz::Date& date)
{
    if (date.hour >= 9 && date.hour < 23)
        return MineHours::Open;
    return date.hour == 23 && date.min <= 10 ? MineHours::Counting : MineHours::Closed;
}

}
