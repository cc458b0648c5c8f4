#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> FETTER_VIEW{"FetterView"};

/// The bestiary's page about a creature, with its abilities. Takes its hero entry.
inline constexpr vz::Screen<int64_t> BOSS_DETAIL_VIEW{"BossDetailView"};
