#pragma once
#include "vz/Screens.h"

/// Takes the pool whose card is unfolded: 1 the common one, 2 that for diamonds, 0 none.
inline constexpr vz::Screen<int> RECRUIT_VIEW{"RecruitView"};
inline constexpr vz::Screen<> TURNTABLE_VIEW{"TurntableView"};
inline constexpr vz::Screen<> TURNTABLE_STORE_VIEW{"TurntableStoreView"};
inline constexpr vz::Screen<> WORLDCUP_VIEW{"WorldCupView"};
inline constexpr vz::Screen<> SHAKE_DIAMOND_VIEW{"ShakeDiamondView"};
inline constexpr vz::Screen<> AWAKEN_BOX_VIEW{"AwakenBoxView"};
inline constexpr vz::Screen<> TIMED_HERO_VIEW{"TimedHeroView"};
inline constexpr vz::Screen<> TIMED_DRAGON_CRYSTAL_VIEW{"TimedDragonCrystalView"};
inline constexpr vz::Screen<> LIMITED_TIME_GOD_VIEW{"LimitedTimeGodView"};
