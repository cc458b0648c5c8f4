#pragma once
#include "vz/Date.h"
#include <optional>

/// Dates and durations as the player reads them, on the server's clock in the device's time zone.
struct TimeUtils
{
    /// The date of that time, or of now.
    vz::Date getDateBySec(std::optional<int64_t> seconds = {}) const;
    /// Calendar days from then to now: 0 on the same day.
    int64_t getDay(int64_t seconds) const;
    int64_t getDay2(int64_t seconds) const { return getDay(seconds); }
    /// Monday is 1, Sunday 7.
    int getTodayWeekNum() const;

    /// "00:00:00", also when the time is over.
    std::string timeToString(int64_t seconds) const;
    /// The same with the days in front when there are any.
    std::string getTimeStr4_2_diff(int64_t seconds) const;
    /// A duration, or with `clock` a time of day: "HH:MM".
    std::string getTimeStr1_1(int64_t seconds, bool = true, bool clock = false) const;

    /// What is left until a server time.
    std::string getLeftTimeStr(int64_t end) const;
    std::string getTimeStr1(int64_t end, bool = false) const { return getLeftTimeStr(end); }
    std::string getTimeStr4_2(int64_t end) const { return getLeftTimeStr(end); }
};
