#pragma once
#include "vz/Sprite.h"

/// What somebody says, in a bubble that pops up over his head, or hangs under it; its point is at the place.
/// "|" begins a new line.
vz::Node* speech(vz::Node& on, const vz::Place& place, std::string words, bool hangs = false);
