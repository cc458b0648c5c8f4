#pragma once
#include "app/manager/events/guide.h"
#include "vz/Screens.h"

/// A step of the tutorial, and what its tap leads to.
inline constexpr vz::Screen<GuideStep, std::function<void(vz::Vec2)>> GUIDE_PANEL{"GuidePanel"};
