#pragma once
#include "vz/Screens.h"

/// The tower of a thousand lamps, at the player's current place.
inline constexpr vz::Screen<> PARADISE_VIEW{"ParadiseView2"};
/// The older version without chapters. Only the developers' tools still open it.
inline constexpr vz::Screen<> OLDER_TOWER_VIEW{"PagodaView"};
