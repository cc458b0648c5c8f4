#pragma once
#include "vz/Screens.h"

/// The tower of a thousand lamps, inside or outside, wherever the player is.
inline constexpr vz::Screen<> PARADISE_VIEW{"ParadiseView2"};
/// As it was before it had chapters. Only the developers' tools still lead there.
inline constexpr vz::Screen<> OLDER_TOWER_VIEW{"PagodaView"};
