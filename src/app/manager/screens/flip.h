#pragma once
#include "vz/Screens.h"

/// A game with eight cards, four pairs.
inline constexpr vz::Screen<> FLIP_CARDS_VIEW{"FlipCardsView"};
/// A game with three golden eggs.
inline constexpr vz::Screen<> EGG_VIEW{"EggView"};
