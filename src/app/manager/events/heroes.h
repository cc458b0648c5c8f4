#pragma once
#include "vz/Events.h"

/// The player's soul stones have come to suffice for a new hero.
inline constexpr vz::Event<> HEROE_CARDS_ENOUGH{"HEROE_CARDS_ENOUGH"};
