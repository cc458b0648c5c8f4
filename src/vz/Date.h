#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace vz {

inline constexpr int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR; // in seconds

struct Date
{
    int year = 1970;
    int month = 1; // January
    int day = 1;
    int hour = 0;
    int min = 0;
    int sec = 0;
    int week = 4; // Sunday is 0

    int secondsOfDay() const { return hour * 3600 + min * 60 + sec; }
    /// The day in eight digits: 20260901.
    int64_t yyyymmdd() const { return year * 10000 + month * 100 + day; }
};

/// A time in the device's time zone.
Date localDate(int64_t seconds);
/// The same in a fixed time zone, such as 8 hours east of Greenwich.
Date dateAt(int64_t seconds, int hoursEast);
/// The local midnight that began this day.
int64_t startOfDay(int64_t seconds);
/// Calendar days from one time to another. Counts days of 23 or 25 hours, at clock changes, as one.
int64_t daysBetween(int64_t from, int64_t to);

/// Seconds after midnight of a time of day such as "18:30". Empty for any other text.
std::optional<int64_t> timeOfDay(std::string_view clock);

/// Fills a date pattern of the text table: %Y %y %m %d %H %M %S, %x for the date and %X for the time of day.
std::string dateText(std::string_view pattern, const Date& date);

}
