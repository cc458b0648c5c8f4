#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> FETTER_VIEW{"FetterView"};

/// Of one of the bestiary, by his hero entry: who he is, and what he can do.
inline constexpr vz::Screen<int64_t> BOSS_DETAIL_VIEW{"BossDetailView"};
