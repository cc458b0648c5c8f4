#pragma once
#include "vz/Pictures.h"

namespace vz {

/// Reads a page of pictures in the game's own format, which loads within milliseconds. No pixels when it is damaged.
Pixels unpack(const std::string& file);
/// Writes such a file, completely or not at all. A higher effort, up to 12, compresses better.
bool pack(const Pixels& pixels, const std::string& file, int effort = 0);

}
