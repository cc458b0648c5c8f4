#pragma once
#include "vz/Json.h"
#include <vector>

namespace players {

/// Taps are summed up over so many days.
inline constexpr int64_t DAYS_TOGETHER = 5;
/// Prints how far the players came and what nobody found, for people to read. False if there were errors or faults.
bool report(const std::vector<vz::Json>& results, int64_t days);

}
