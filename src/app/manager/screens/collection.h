#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> FETTER_VIEW{"FetterView"};

/// One of the bestiary, by hero entry: who he is, and what he can do.
inline constexpr vz::Screen<int64_t> BOSS_DETAIL_VIEW{"BossDetailView"};
