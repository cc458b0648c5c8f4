#pragma once
#include "vz/Button.h"

namespace recruit {

/// A button for one draw or ten, with the price above it, or a text when the draw is free.
struct DrawOffer
{
    std::string title;
    bool isTen = false;
    bool isFree = false;
    int64_t item = 0; // that is paid with
    int64_t amount = 0;
    std::function<void()> draw;
};
/// Whether a red dot reminds the player of tickets with which he can draw. Common tickets are frequent, so they only
/// get one when there are enough for ten draws.
bool ticketsNeedDot(int64_t item, int64_t amount);
vz::Button* addDrawButton(vz::Node& on, const DrawOffer& offer);

}
