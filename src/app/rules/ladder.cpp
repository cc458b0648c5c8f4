#include "app/rules/ladder.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/calendar.h"
#include <algorithm>

namespace ladder {

std::vector<Window> fightWindows()
{
    std::vector<Window> windows;
    for (auto& pair : tables().getVariable("REALTIME_FIGHTTIME").textPairs())
        if (pair.size() == 2)
            windows.push_back({vz::timeOfDay(pair[0]).value_or(0), vz::timeOfDay(pair[1]).value_or(0)});
    return windows;
}

Season seasonAt(int64_t time)
{
    return seasonAt(fightWindows(), vz::weekdayOf(time), vz::localDate(time).secondsOfDay());
}

/// A season lasts from Monday's first window to Saturday's last.
Season seasonAt(const std::vector<Window>& windows, int weekday, int64_t second)
{
    constexpr int SATURDAY = 6, SUNDAY = 7;
    Season season;
    if (windows.empty())
        return season;
    int64_t first = windows.front().start, last = windows.back().end;
    season.next = first; // tomorrow's, if none is still to come today
    for (auto& window : windows) {
        season.isOpen |= weekday != SUNDAY && window.start < second && second < window.end;
        if (second < window.start) {
            season.next = window.start;
            break;
        }
    }
    season.isOver = weekday == SUNDAY || (weekday == SATURDAY && second >= last);
    int64_t daysToMonday = SUNDAY + 1 - weekday, daysToSaturday = SATURDAY - weekday;
    if (season.isOver) // until Monday's first window begins
        season.left = vz::DAY * daysToMonday + first - second;
    else // until Saturday's last window ends
        season.left = vz::DAY * daysToSaturday + last - second;
    return season;
}

}
