#pragma once
#include "vz/Node.h"

namespace recruit {

/// Plays the animation before a draw: a lamp bursts into violet, golden or red light, by the best quality drawn. It
/// covers the whole screen and takes all touches until `done` has run.
void lightLamp(vz::Node& on, int64_t bestQuality, std::function<void()> done);

}
