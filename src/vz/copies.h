#pragma once
#include "vz/Pictures.h"
#include <array>

namespace vz {

/// Half as wide and high.
Pixels halved(const Pixels& whole);
/// A part of it in grey: x, y, width and height.
Pixels inGray(const Pixels& whole, const std::array<int, 4>& part);

}
