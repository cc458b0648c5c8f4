#pragma once
#include "app/views/common/kit.h"

/// A pale background for a line on parchment.
inline vz::Node* stripe(vz::Node& on, const vz::Place& place, vz::Size size)
{
    auto made = on.add<vz::NinePatch>(place, "ui/white_round", size);
    made->tint = vz::Color(0xd9ac6c, 90);
    made->cascades = false; // the words on it aren't pale
    return made;
}
