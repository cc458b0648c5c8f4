#pragma once
#include "vz/Events.h"
#include <string>

/// A line for the strip across the top of the screen. The login screen has none.
struct MarqueeLine
{
    std::string text;
    int priority = 1;   // to 4
    bool flips = false; // comes in at once instead of running through
};
inline constexpr vz::Event<MarqueeLine> MARQUEE_LINE{"MARQUEE_LINE"};
