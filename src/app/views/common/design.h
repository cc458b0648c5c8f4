#pragma once
#include "vz/Node.h"

/// Screens are drawn 1136 points wide. What needs all of them is so much smaller on a tablet.
inline float designZoom(float width, float needed = 1136)
{
    return std::min(1.f, width / needed);
}

/// Room for it in the middle of a screen, or at its foot.
enum class DesignAt { Middle, Foot };
inline vz::Node* designNode(vz::Node& screen, DesignAt at = DesignAt::Middle, int z = 0)
{
    constexpr float WIDTH = 1136;
    float y = at == DesignAt::Middle ? .5f : 0;
    return screen.add<vz::Node>(
        {.at = {screen.size.w / 2, screen.size.h * y}, .anchor = {.5f, y}, .z = z, .scale = designZoom(screen.size.w)},
        vz::Size{WIDTH, screen.size.h});
}
