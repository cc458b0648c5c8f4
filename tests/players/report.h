#pragma once
#include "vz/Json.h"
#include <vector>

namespace players {

/// Habits are told for so many days together.
inline constexpr int64_t DAYS_TOLD = 5;
/// Tells how far they came and what nobody found, for people to read. False when something went wrong.
bool report(const std::vector<vz::Json>& stories, int64_t days);

}
