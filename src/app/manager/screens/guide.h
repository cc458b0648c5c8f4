#pragma once
#include "app/manager/events/guide.h"
#include "vz/Screens.h"

/// Shows a step of the tutorial, and calls the function when the player has tapped.
inline constexpr vz::Screen<GuideStep, std::function<void(vz::Vec2)>> GUIDE_PANEL{"GuidePanel"};
