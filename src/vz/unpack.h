#pragma once
#include "vz/Pictures.h"

namespace vz {

/// Reads a page of pictures in the form that opens within milliseconds. No pixels when it is damaged.
Pixels unpack(const std::string& file);
/// Writes one, at once or not at all. The more effort, up to 12, the smaller it gets.
bool pack(const Pixels& pixels, const std::string& file, int effort = 0);

}
