/*
 * Declares the screen "NewTalentView", which receives nothing from its caller.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> NEW_TALENT_VIEW{"NewTalentView"};
