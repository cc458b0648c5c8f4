#pragma once
#include <cstdint>
#include <string>

namespace year {

/// Writes the game's tables into the folder as after an update: some rows are removed. The second update removes
/// others, brings most of the first ones back, and changes some numbers. Returns the folder.
std::string writeUpdatedTables(const std::string& folder, bool isSecond, uint64_t seed);

}
