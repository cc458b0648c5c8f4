/*
 * Gives the carnival screen a handle; its registered name ends in "New".
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> CARNIVAL_VIEW{"CarnivalViewNew"};
