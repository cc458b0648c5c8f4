/*
 * Declares the fame screen, for which a caller passes no arguments.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> FAME_VIEW{"FameView"};
