#pragma once
#include "vz/Json.h"
#include "vz/Screens.h"

/// The steps of a story, and what comes after it; true when the player has skipped the rest.
inline constexpr vz::Screen<std::vector<vz::Json>, std::function<void(bool isPassed)>> CG_PANEL{"CGPanel"};
