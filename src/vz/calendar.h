#pragma once
#include "vz/Date.h"

namespace vz {

/// The local midnight at the start of a date. Days and months beyond the end lead into the next: the 32nd of January is
/// the 1st of February.
int64_t midnightOf(int year, int month, int day);

/// The time zone of all local dates: "Asia/Taipei", or its rule "CST-8" if the name isn't known.
std::string timeZone();
/// False when this machine doesn't have the zone.
bool setTimeZone(const std::string& zone);

}
