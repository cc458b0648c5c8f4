#pragma once
#include "vz/Sprite.h"

/// A speech bubble over a figure's head, or below it with `hangs`. Its tip is at `place`. "|" begins a new line.
/// `point` is where the tip is along the bubble: 0 left, 1 right.
vz::Node* speech(vz::Node& on, const vz::Place& place, std::string words, bool hangs = false, float point = .5f);
