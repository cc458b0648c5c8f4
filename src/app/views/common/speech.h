#pragma once
#include "vz/Sprite.h"

/// What somebody says, in a bubble that pops up over his head, or hangs under it; its point is at the place.
/// "|" begins a new line. The point stands so far along the bubble, from its left end.
vz::Node* speech(vz::Node& on, const vz::Place& place, std::string words, bool hangs = false, float point = .5f);
