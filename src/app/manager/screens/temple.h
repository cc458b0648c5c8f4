#pragma once
#include "vz/Screens.h"

/// Opened by `TempleModel::enter`. Only the developers' tools still do so.
inline constexpr vz::Screen<> BUDDHA_TEMPLE_VIEW{"BuddhaTempleView"};
