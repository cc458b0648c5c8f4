/*
 * Declares the screen "InfiniteView", which takes no starting position or other argument.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> INFINITE_VIEW{"InfiniteView"};
