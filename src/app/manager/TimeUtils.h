#pragma once
#include "vz/Date.h"
#include <optional>

/// Formats dates and durations for the player: server time in the device's time zone.
struct TimeUtils
{
    /// The date of a time; without one, of now.
    vz::Date getDateBySec(std::optional<int64_t> seconds = {}) const;
    /// Calendar days from that time to now: 0 on the same day.
    int64_t getDay(int64_t seconds) const;
    int64_t getDay2(int64_t seconds) const { return getDay(seconds); }
    /// Monday is 1, Sunday 7.
    int getTodayWeekNum() const;

    /// "HH:MM:SS"; "00:00:00" for negative times.
    std::string timeToString(int64_t seconds) const;
    /// The same, with the days in front if there are any: "3天 04:05:06".
    std::string getTimeStr4_2_diff(int64_t seconds) const;
    /// A duration, or with `clock` a time of day: "HH:MM".
    std::string getTimeStr1_1(int64_t seconds, bool = true, bool clock = false) const;

    /// The time left until a server time.
    std::string getLeftTimeStr(int64_t end) const;
    std::string getTimeStr1(int64_t end, bool = false) const { return getLeftTimeStr(end); }
    std::string getTimeStr4_2(int64_t end) const { return getLeftTimeStr(end); }
};
