#pragma once
#include <string_view>

/// By the parts between the points, as numbers: above 0 when the first is newer. A part that is missing counts as 0.
int compareVersions(std::string_view one, std::string_view other);
