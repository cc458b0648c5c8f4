#pragma once
#include "app/rules/halvane.h"

// When the contests can be fought, by the device's clock.

namespace modes {

/// The championship rests in the night that ends its week.
inline bool isTopFightOpen(const vz::Date& date)
{
    constexpr int SUNDAY = 0, MONDAY = 1;
    return !(date.week == SUNDAY && date.hour > 22) && !(date.week == MONDAY && date.hour < 9);
}

enum class MineHours { Open, Counting, Closed };
/// After the last hour the ranking is counted for some minutes.
inline MineHours mineHours(const vz::Date& date)
{
    if (date.hour >= 9 && date.hour < 23)
        return MineHours::Open;
    return date.hour == 23 && date.min <= 10 ? MineHours::Counting : MineHours::Closed;
}

}
