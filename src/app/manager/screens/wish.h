/*
 * Declares two screens without arguments; the second's registered name has the prefix "wish.".
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> WISH_VIEW{"WishView"};
inline constexpr vz::Screen<> WISH_TASK_VIEW{"wish.WishTaskView"};
