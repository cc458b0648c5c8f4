#pragma once
#include "app/rules/displayInfo.h"
#include "vz/Node.h"

namespace pagoda {

/// A centred row of icons, each `width` wide or less, so that all fit into `room`. Equal prizes are merged.
void showRow(vz::Node& on, vz::Vec2 middle, const Prizes& prizes, float width, float room);
/// A button that opens a box; without a price it is free.
void addOpenButton(vz::Node& on, vz::Vec2 at, int64_t price, std::function<void()> open);

}
