#pragma once
#include "app/rules/championship.h"
#include "app/rules/halvane.h"

// The opening hours of the contests.

namespace modes {

/// The championship is closed in the night at the end of its week.
inline bool isTopFightOpen(const vz::Date& date)
{
    constexpr int SUNDAY = 0, MONDAY = 1;
    return !(date.week == SUNDAY && date.hour >= championship::CLOSES_AT) &&
           !(date.week == MONDAY && date.hour < championship::OPENS_AT);
}

enum class MineHours { Open, Counting, Closed };
/// After the last hour the ranking is being computed for some minutes. Players who hold a point of the mines keep it
/// at night.
inline MineHours mineHours(const vz::Date& date)
{
    if (date.hour >= 9 && date.hour < 23)
        return MineHours::Open;
    return date.hour == 23 && date.min <= 10 ? MineHours::Counting : MineHours::Closed;
}

}
