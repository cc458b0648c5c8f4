/*
 * Declares the screen "GuildGVGView", which is opened without any arguments.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> GUILD_GVG_VIEW{"GuildGVGView"};
