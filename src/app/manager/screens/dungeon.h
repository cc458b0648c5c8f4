/*
 * Lets callers open the dungeon screen by constant, with no arguments.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> DUNGEON_VIEW{"DungeonView"};
