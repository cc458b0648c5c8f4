#include "vz/calendar.h"
#include "vz/Files.h"
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <ranges>
#include <unordered_map>

namespace vz {

std::vector<FormerOffset> formerOffsets;

int64_t dayNumber(int64_t seconds)
{
    using namespace std::chrono;
    auto date = localDate(seconds);
    return sys_days(year(date.year) / date.month / date.day).time_since_epoch().count();
}

int64_t offsetAt(int64_t seconds)
{
    return dayNumber(seconds) * DAY + localDate(seconds).secondsOfDay() - seconds;
}

int64_t momentOn(int64_t midnight, int64_t timeOfDay)
{
    int64_t firstTime = localDate(midnight).secondsOfDay(); // 0:00, or 1:00 if clocks are put forward at midnight
    int64_t moment = midnight + std::max<int64_t>(0, timeOfDay - firstTime); // if they don't change later
    int64_t changeSinceMidnight = offsetAt(moment) - offsetAt(midnight);     // positive if they were put forward
    return moment - changeSinceMidnight;
}

/// A cache, by `dayNumber`: the C library is slow, and a server needs the midnights of its festivals all day long.
static std::unordered_map<int64_t, int64_t> midnights;

/// Searches for the first second of a day with this `dayNumber`.
static int64_t firstSecondOf(int64_t day)
{
    auto around = std::views::iota((day - 1) * DAY, (day + 2) * DAY); // no time zone is a whole day ahead or behind
    return *std::ranges::lower_bound(around, day, {}, dayNumber);
}

/// The midnight that begins a day with this `dayNumber`. It is found from the day's noon, which is faster than a
/// search. Only a change of the time zone can make clocks skip the noon.
static int64_t midnightOf(int64_t day)
{
    auto [known, isNew] = midnights.try_emplace(day);
    if (!isNew)
        return known->second;
    int64_t noonInGreenwich = day * DAY + DAY / 2;
    int64_t noon = noonInGreenwich - offsetAt(noonInGreenwich);
    bool hasNoon = dayNumber(noon) == day;
    return known->second = hasNoon ? startOfDay(noon) : firstSecondOf(day);
}

int64_t midnightOf(int year, int month, int day)
{
    // Counts on from the first of the month, so that a day or month beyond the end leads into the next.
    using namespace std::chrono;
    auto first = year_month(std::chrono::year(year), January) + months(month - 1);
    return midnightOf(sys_days(first / 1).time_since_epoch().count() + day - 1);
}

int64_t dayAfter(int64_t time, int64_t days)
{
    return midnightOf(dayNumber(time) + days);
}

int weekdayOf(int64_t time)
{
    int week = localDate(time).week;
    return week == 0 ? 7 : week;
}

void setFormerOffsets(std::vector<FormerOffset> offsets)
{
    formerOffsets = std::move(offsets);
    midnights.clear(); // they follow from the offsets
}

void useOffsetForAllDates(int64_t offset)
{
    constexpr int64_t FOR_GOOD = INT64_MAX;
    setFormerOffsets({{.until = FOR_GOOD, .offset = offset}});
}

static constexpr const char* LOCAL_ZONE_FILE = "/etc/localtime";
static constexpr std::string_view ZONES = "/usr/share/zoneinfo/";

std::string timeZone()
{
    const char* chosen = std::getenv("TZ"); // may also be written as ":Asia/Taipei" or ":/etc/localtime"
    std::string zone = chosen ? chosen : "";
    if (zone.starts_with(':'))
        zone.erase(0, 1);
    bool isMachinesOwn = zone.empty() || zone == LOCAL_ZONE_FILE;
    if (!isMachinesOwn)
        return zone;
    std::error_code ignored;
    auto file = std::filesystem::canonical(LOCAL_ZONE_FILE, ignored).string();
    if (auto names = file.find("zoneinfo/"); names != std::string::npos)
        return file.substr(file.find('/', names) + 1);
    std::string rule = readFile(file).value_or("UTC0"); // the file's last line is the zone's rule
    while (rule.ends_with('\n'))
        rule.pop_back();
    return rule.substr(rule.rfind('\n') + 1);
}

bool hasTimeZone(const std::string& name)
{
    return readFile(std::string(ZONES) + name).value_or("").starts_with("TZif");
}

bool setTimeZone(const std::string& zone)
{
    bool isRule = zone.find_first_of("0123456789") != std::string::npos; // such as "CST-8"
    if (!isRule && !hasTimeZone(zone))
        return false;
    setenv("TZ", zone.c_str(), 1);
    tzset();
    midnights.clear();
    return true;
}

}
