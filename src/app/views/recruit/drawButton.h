#pragma once
#include "vz/Button.h"

namespace recruit {

/// One draw, or ten, at the foot of a screen: the price stands above the button. A free one says so.
struct DrawOffer
{
    std::string title;
    bool isTen = false;
    bool isFree = false;
    int64_t item = 0; // that pays
    int64_t amount = 0;
    std::function<void()> draw;
};
/// Tickets pay for it, and there are enough. The common ones are worth a word when there are ten.
bool hasTickets(int64_t item, int64_t amount);
vz::Button* drawButton(vz::Node& on, const DrawOffer& offer);

}
