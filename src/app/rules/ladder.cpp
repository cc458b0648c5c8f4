/*
 * Computes the state of a weekly season from a list of daily windows. The overload for a time
 * reads the windows from the settings and hands weekday and second to the other, which works on
 * its arguments alone. The windows must be in ascending order, because the first and the last one
 * bound the week.
 */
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

constexpr int SATURDAY = 6, SUNDAY = 7;

static bool isOpenAt(const std::vector<Window>& windows, int weekday, int64_t second)
{
    auto isWithin = [second](const Window& window) { return window.start < second && second < window.end; };
    return weekday != SUNDAY && std::ranges::any_of(windows, isWithin);
}

/// At which second of its day the next window opens: today, or else the first one of another day.
static int64_t nextStart(const std::vector<Window>& windows, int64_t second)
{
    // The caller must rule out an empty list, as front() needs an element. With windows starting
    // at 43200 and 64800, second 50000 gives 64800, and second 70000 wraps round to 43200.
    auto later = std::ranges::find_if(windows, [second](const Window& window) { return second < window.start; });
    return later == windows.end() ? windows.front().start : later->start;
}

Season seasonAt(const std::vector<Window>& windows, int weekday, int64_t second)
{
    if (windows.empty())
        return {};
    bool isOver = weekday == SUNDAY || (weekday == SATURDAY && second >= windows.back().end);
    // On Saturday (6) this adds two days, on Sunday (7) one.
    int64_t untilMondaysStart = vz::DAY * (SUNDAY + 1 - weekday) + windows.front().start - second;
    int64_t untilSaturdaysEnd = vz::DAY * (SATURDAY - weekday) + windows.back().end - second;
    return {.isOver = isOver,
            .isOpen = isOpenAt(windows, weekday, second),
            .left = isOver ? untilMondaysStart : untilSaturdaysEnd,
            .next = nextStart(windows, second)};
}

}
