#include "app/manager/TimeUtils.h"
#include "vz/Clock.h"
#include "vz/calendar.h"
#include <fmt/format.h>

static int64_t now()
{
    return vz::Clock::get().serverTime();
}

vz::Date TimeUtils::getDateBySec(std::optional<int64_t> seconds) const
{
    return vz::localDate(seconds.value_or(now()));
}

int64_t TimeUtils::getDay(int64_t seconds) const
{
    return vz::daysBetween(seconds, now());
}

int TimeUtils::getTodayWeekNum() const
{
    return vz::weekdayOf(now());
}

std::string TimeUtils::timeToString(int64_t seconds) const
{
    seconds = std::max<int64_t>(seconds, 0);
    return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

std::string TimeUtils::getTimeStr4_2_diff(int64_t seconds) const
{
    return seconds < vz::DAY ? timeToString(seconds)
                             : fmt::format("{}天 {}", seconds / vz::DAY, timeToString(seconds % vz::DAY));
}

std::string TimeUtils::getTimeStr1_1(int64_t seconds, bool, bool clock) const
{
    return clock ? fmt::format("{:02}:{:02}", seconds / 3600, seconds / 60 % 60) : getTimeStr4_2_diff(seconds);
}

std::string TimeUtils::getLeftTimeStr(int64_t end) const
{
    return getTimeStr4_2_diff(end - now());
}
