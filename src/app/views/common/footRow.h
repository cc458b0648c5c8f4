#pragma once
#include "vz/Node.h"

/// For what lies on a bar along the lower edge and needs 1136 points: a tablet has fewer, and shows it smaller.
inline vz::Node* footRow(vz::Node& bar)
{
    constexpr float NEEDED = 1136;
    float zoom = std::min(1.f, bar.size.w / NEEDED);
    return bar.add<vz::Node>({.at = {0, (1 - zoom) * bar.size.h / 2}, .anchor = {0, 0}, .scale = zoom},
                             vz::Size{std::max(NEEDED, bar.size.w), bar.size.h});
}
