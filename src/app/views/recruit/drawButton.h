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
vz::Button* drawButton(vz::Node& on, const DrawOffer& offer);

}
