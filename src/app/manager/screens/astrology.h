/*
 * Gives callers a typed handle to the astrology screen, opened without arguments.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> ASTROLOGY_VIEW{"AstrologyView"};
