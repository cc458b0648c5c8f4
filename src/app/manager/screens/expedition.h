/*
 * Declares the screen registered as "BotView", which needs no arguments to open.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> BOT_VIEW{"BotView"};
