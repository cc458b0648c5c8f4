#pragma once
#include "vz/Screens.h"

/// `TempleModel::enter` opens it. Only the developers' tools still lead there.
inline constexpr vz::Screen<> BUDDHA_TEMPLE_VIEW{"BuddhaTempleView"};
