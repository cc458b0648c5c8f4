#pragma once
#include "vz/Events.h"
#include <string>

/// A text for the marquee at the top of the screen. The login screen has no marquee.
struct MarqueeLine
{
    std::string text;
    int priority = 1;   // to 4
    bool flips = false; // appears at once instead of running through
};
inline constexpr vz::Event<MarqueeLine> MARQUEE_LINE{"MARQUEE_LINE"};

/// A player has found a rare prize in a golden egg. Carries the player's name, the multiplier and the prize, as in
/// prizetext.h.
inline constexpr vz::Event<std::vector<std::string>> EGG_EVENT{"EGG_EVENT"};
