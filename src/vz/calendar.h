#pragma once
#include "vz/Date.h"

namespace vz {

/// The local midnight that begins a date; a month or a day too many leads into the next.
int64_t midnightOf(int year, int month, int day);

/// In which all local dates are told: "Asia/Taipei", or its rule where nobody names it, "CST-8".
std::string timeZone();
/// False when this machine doesn't know it.
bool setTimeZone(const std::string& zone);

}
