#pragma once
#include "vz/Json.h"
#include <vector>

namespace players {

/// Tells how far they came and what nobody found, for people to read. False when something went wrong.
bool report(const std::vector<vz::Json>& stories, int64_t days);

}
