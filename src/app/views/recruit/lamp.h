#pragma once
#include "vz/Node.h"

namespace recruit {

/// A lamp rises before the gate and bursts into light: violet, gold or red, by the best that it has called.
/// It covers the whole screen and takes every touch until `done` has run.
void lightLamp(vz::Node& on, int64_t bestQuality, std::function<void()> done);

}
