#pragma once
#include <string_view>

/// Compares versions part by part, as numbers. Above 0 when the first is newer; a missing part counts as 0.
int compareVersions(std::string_view one, std::string_view other);
