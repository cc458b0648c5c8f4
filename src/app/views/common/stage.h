#pragma once
#include "vz/Node.h"

/// The 1136 × 640 points in the middle, which a screen was drawn on. A tablet has fewer, and shows them smaller, with
/// as much more room over them as under them, down from the header.
inline vz::Node* addStage(vz::Node& view)
{
    constexpr vz::Size DRAWN{1136, 640};
    constexpr float MIDDLE = 288;
    return view.add<vz::Node>({.at = {view.size.w / 2, (view.size.h - DRAWN.h) / 2 + MIDDLE},
                               .anchor = {.5f, MIDDLE / DRAWN.h},
                               .scale = std::min(1.f, view.size.w / DRAWN.w)},
                              DRAWN);
}

/// The same on the lower edge, for what belongs to the bar there.
inline vz::Node* addFootStage(vz::Node& view)
{
    constexpr float WIDTH = 1136;
    return view.add<vz::Node>(
        {.at = {view.size.w / 2, 0}, .anchor = {.5f, 0}, .scale = std::min(1.f, view.size.w / WIDTH)},
        vz::Size{WIDTH, view.size.h});
}
