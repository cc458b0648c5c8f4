#pragma once
#include "vz/Json.h"
#include "vz/Screens.h"

/// Plays a story. Takes its steps and a function to call at the end, with true when the player has skipped the rest.
inline constexpr vz::Screen<std::vector<vz::Json>, std::function<void(bool isPassed)>> CG_PANEL{"CGPanel"};
