#pragma once
#include "vz/Sprite.h"
#include <optional>

/// What a picture takes of the screen's width.
struct Reach
{
    float from = 0, to = 0;
    bool meets(const Reach& other) const { return from < other.to && other.from < to; }
};

/// Of the first visible picture under the node whose path begins so.
inline std::optional<Reach> reachOf(const vz::Node& node, std::string_view picture)
{
    if (!node.visible)
        return std::nullopt;
    if (auto sprite = dynamic_cast<const vz::Sprite*>(&node); sprite && sprite->path().starts_with(picture))
        return Reach{node.onScreen({0, 0}).x, node.onScreen({node.size.w, 0}).x};
    for (auto& child : node.children())
        if (auto found = reachOf(*child, picture))
            return found;
    return std::nullopt;
}
