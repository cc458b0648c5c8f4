#pragma once
#include "vz/Node.h"

/// Takes all taps on this part of the screen for a moment, because something else has come under the player's finger.
/// He still taps for what was there before.
inline void ignoreLateTaps(vz::Node& on, vz::Size size)
{
    constexpr float REACTION = .3f; // seconds
    auto shield = on.add<vz::Node>({.anchor = {0, 0}, .z = 1}, size);
    shield->touchable = true;
    shield->onTouch = [](auto&) { return true; };
    shield->run(vz::seq(vz::wait(REACTION), vz::removeSelf()));
}
