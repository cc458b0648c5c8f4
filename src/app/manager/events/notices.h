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

/// Somebody has found much in a golden egg: his name, how many times as much as usual, and what it is, as a prize in
/// words.
inline constexpr vz::Event<std::vector<std::string>> EGG_EVENT{"EGG_EVENT"};
