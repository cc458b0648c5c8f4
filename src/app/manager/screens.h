#pragma once
#include "vz/Screens.h"

// The names of all screens, with what they take. A screen enters with the code that first opens it.

inline constexpr vz::Screen<std::string, vz::Color> TOAST{"Toast"};

inline constexpr vz::Screen<> HOME_VIEW{"HomeView"};
inline constexpr vz::Screen<> BATTLE_VIEW{"BattleView"};

/// What a function offers that is still locked, and what opens it.
inline constexpr vz::Screen<int64_t> FUNCTION_ADVANCE_PANEL{"FunctionAdvancePanel"};
