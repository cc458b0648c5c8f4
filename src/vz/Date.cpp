#include "vz/Date.h"
#include "vz/Text.h"
#include "vz/calendar.h"
#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <fmt/format.h>
#include <ranges>

namespace vz {

/// Without TZ the C library checks its time zone file again at every conversion, which is slow.
[[maybe_unused]] static const int hasName = setenv("TZ", ":/etc/localtime", 0);

static Date dateOf(const tm& time)
{
    return {time.tm_year + 1900, time.tm_mon + 1, time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec, time.tm_wday};
}

static Date utcDate(int64_t seconds)
{
    tm time{};
    time_t at = seconds;
    gmtime_r(&at, &time);
    return dateOf(time);
}

Date localDate(int64_t seconds)
{
    for (auto& former : formerOffsets) // from before the time zone was changed
        if (seconds < former.until)
            return utcDate(seconds + former.offset);
    tm time{};
    time_t at = seconds;
    localtime_r(&at, &time);
    return dateOf(time);
}

Date dateAt(int64_t seconds, int hoursEast)
{
    return utcDate(seconds + hoursEast * HOUR);
}

int64_t startOfDay(int64_t seconds)
{
    auto date = localDate(seconds);
    auto dayOf = [](int64_t time) { return localDate(time).yyyymmdd(); };
    int64_t start = seconds - date.secondsOfDay();
    if (dayOf(start) == date.yyyymmdd() && dayOf(start - 1) != date.yyyymmdd())
        return start;
    // There was a clock change that day: search for its first second.
    auto before = std::views::iota(seconds - 2 * DAY, seconds + 1);
    return *std::ranges::lower_bound(before, date.yyyymmdd(), {}, dayOf);
}

int64_t daysBetween(int64_t from, int64_t to)
{
    return dayNumber(to) - dayNumber(from);
}

std::optional<int64_t> timeOfDay(std::string_view clock)
{
    auto parts = split(clock, ":");
    auto hours = toNumber(parts[0]), minutes = toNumber(parts.size() > 1 ? parts[1] : "0");
    if (!hours || !minutes || *hours < 0 || *hours > 24 || *minutes < 0 || *minutes >= 60)
        return {};
    return static_cast<int64_t>(*hours) * HOUR + static_cast<int64_t>(*minutes) * MINUTE;
}

std::string dateText(std::string_view pattern, const Date& date)
{
    // Not with `strftime`, whose %x and %X depend on the device's language: the game stores what %x gives as the mark
    // of a day, and compares it later.
    std::string text;
    for (size_t i = 0; i < pattern.size(); i++) {
        if (pattern[i] != '%' || i + 1 == pattern.size()) {
            text += pattern[i];
            continue;
        }
        char kind = pattern[++i];
        switch (kind) {
        case 'Y':
            text += std::to_string(date.year);
            break;
        case 'y':
            text += fmt::format("{:02}", date.year % 100);
            break;
        case 'm':
            text += fmt::format("{:02}", date.month);
            break;
        case 'd':
            text += fmt::format("{:02}", date.day);
            break;
        case 'H':
            text += fmt::format("{:02}", date.hour);
            break;
        case 'M':
            text += fmt::format("{:02}", date.min);
            break;
        case 'S':
            text += fmt::format("{:02}", date.sec);
            break;
        case 'x':
            text += dateText("%m/%d/%y", date);
            break;
        case 'X':
            text += dateText("%H:%M:%S", date);
            break;
        case '%':
            text += '%';
            break;
        default:
            (text += '%') += kind;
        }
    }
    return text;
}

}
