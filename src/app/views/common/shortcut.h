#pragma once
#include "app/views/common/kit.h"

/// A picture with its name below, in the bar at the foot of a screen.
vz::Button* shortcut(vz::Node& foot, float x, std::string_view picture, const std::string& name,
                     std::function<void()> click);
