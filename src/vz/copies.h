#pragma once
#include "vz/Pictures.h"
#include <array>

namespace vz {

/// A copy with half the width and height.
Pixels halved(const Pixels& whole);
/// A grey copy of a part: x, y, width and height.
Pixels inGray(const Pixels& whole, const std::array<int, 4>& part);

}
