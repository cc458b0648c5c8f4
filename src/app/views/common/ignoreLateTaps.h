#pragma once
#include "vz/Node.h"

/// When other entries move under the player's finger, he still taps for the one before for so many seconds.
inline constexpr float REACTION = .3f;

/// Takes all taps on this part of the screen for a moment. Whoever taps once more because a reply is late must not pay
/// for what the reply has just brought there.
inline void ignoreLateTaps(vz::Node& on, vz::Size size, float seconds = .6f)
{
    auto shield = on.add<vz::Node>({.anchor = {0, 0}, .z = 1}, size);
    shield->touchable = true;
    shield->onTouch = [](auto&) { return true; };
    shield->run(vz::seq(vz::wait(seconds), vz::removeSelf()));
}
