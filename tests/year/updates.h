#pragma once
#include <cstdint>
#include <string>

namespace year {

/// Writes the game's tables into a folder as an update brings them: some rows are gone. With `isSecond` others are, and
/// most of those come back changed.
std::string newTables(const std::string& folder, bool isSecond, uint64_t seed);

}
