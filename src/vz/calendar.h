#pragma once
#include "vz/Date.h"
#include <vector>

namespace vz {

/// Local days since 1970.
int64_t dayNumber(int64_t seconds);
/// The local midnight at the start of a date. Days and months beyond the end lead into the next: the 32nd of January is
/// the 1st of February.
int64_t midnightOf(int year, int month, int day);
/// The midnight that begins the day so many days after a time. It follows the calendar, so it is right when the clocks
/// change.
int64_t dayAfter(int64_t time, int64_t days);
/// The day of the week of a time: Monday is 1, Sunday 7.
int weekdayOf(int64_t time);
/// When clocks show a time of day, in seconds, on the day that began at that midnight. It is right when the clocks
/// change on that day, too.
int64_t momentOn(int64_t midnight, int64_t timeOfDay);

/// The time zone of all local dates: "Asia/Taipei", or a rule such as "CST-8" if it has no name.
std::string timeZone();
bool hasTimeZone(const std::string& name);
/// A name or a rule. False when this machine doesn't have the zone.
bool setTimeZone(const std::string& zone);
/// By how many seconds local time is ahead of Greenwich.
int64_t offsetAt(int64_t seconds);
/// Until a moment, local time was so many seconds ahead of Greenwich.
struct FormerOffset
{
    int64_t until, offset;
};
extern std::vector<FormerOffset> formerOffsets;
/// For dates before the time zone was changed, the oldest first.
void setFormerOffsets(std::vector<FormerOffset> offsets);
/// From now on local time is always so many seconds ahead of Greenwich, whatever this machine's time zone.
void useOffsetForAllDates(int64_t offset);

}
