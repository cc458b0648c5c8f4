#pragma once
#include "vz/Screens.h"

/// Eight cards, of which two are a pair each.
inline constexpr vz::Screen<> FLIP_CARDS_VIEW{"FlipCardsView"};
/// Three eggs, and a goose that doesn't like it.
inline constexpr vz::Screen<> EGG_VIEW{"EggView"};
