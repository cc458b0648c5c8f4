/*
 * Makes the helper screen available to callers, without arguments to pass.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> HELPER_VIEW{"HelperView"};
