#pragma once
#include "vz/Node.h"

/// Places nodes side by side. The middle of the row is at this point of their parent.
inline void centerInRow(const std::vector<vz::Node*>& nodes, vz::Vec2 middle, float gap)
{
    float width = -gap;
    for (auto node : nodes)
        width += node->size.w + gap;
    float x = middle.x - width / 2;
    for (auto node : nodes) {
        node->anchor = {0, .5f};
        node->position = {x, middle.y};
        x += node->size.w + gap;
    }
}
