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
/// Whether the draw is paid with tickets and the player has enough of them. Common tickets are frequent, so those only
/// count when there are enough for ten draws.
bool hasTickets(int64_t item, int64_t amount);
vz::Button* addDrawButton(vz::Node& on, const DrawOffer& offer);

}
