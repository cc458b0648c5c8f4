#pragma once
#include "vz/Pictures.h"

namespace vz {

/// Reads a page of pictures as the art build stores it. No pixels when it is damaged.
Pixels unpack(const std::string& file);

}
