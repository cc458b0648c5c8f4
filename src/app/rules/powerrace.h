#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "table/functions.pb.h"

/// The race for power ends at this second of its last day: at 21:30.
inline constexpr int64_t POWER_RACE_ENDS = 21 * 3600 + 30 * 60;

/// The last day of the race. Day 1 is the day on which the server opened; 0: there is no race.
inline int64_t lastDayOfPowerRace()
{
    auto function = tables().getFunctionByEntry(FUNCTION_POWER_RANKING);
    if (!function)
        return 0;
    auto days = Setting(function->start_server_days()).numbers(); // first day, last day, closing day
    return days.size() > 1 ? static_cast<int64_t>(days[1]) : 0;
}
