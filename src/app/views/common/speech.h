#pragma once
#include "vz/Sprite.h"

/// Whether a speech bubble is above its tip or below.
enum class Bubble { Above, Below };

/// A speech bubble, whose tip is at `place`. "|" begins a new line. `point` is where the tip is along the bubble: 0
/// left, 1 right.
vz::Node* speech(vz::Node& on, const vz::Place& place, std::string words, Bubble side = Bubble::Above,
                 float point = .5f);
