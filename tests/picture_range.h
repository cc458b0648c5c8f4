#pragma once
#include "vz/Sprite.h"
#include <optional>

/// The horizontal range that a picture covers on the screen.
struct HorizontalRange
{
    float from = 0, to = 0;
    bool overlaps(const HorizontalRange& other) const { return from < other.to && other.from < to; }
};

/// Of the first visible picture within the node whose path begins with this.
inline std::optional<HorizontalRange> horizontalRange(const vz::Node& node, std::string_view picture)
{
    if (!node.visible)
        return std::nullopt;
    if (auto sprite = dynamic_cast<const vz::Sprite*>(&node); sprite && sprite->path().starts_with(picture))
        return HorizontalRange{node.onScreen({0, 0}).x, node.onScreen({node.size.w, 0}).x};
    for (auto& child : node.children())
        if (auto found = horizontalRange(*child, picture))
            return found;
    return std::nullopt;
}
