#pragma once
#include "vz/Sprite.h"

/// Rays of light for celebrations. They cover the whole screen, whose height is always that of the picture.
inline vz::Sprite* showRays(vz::Node& on, float opacity = 1)
{
    constexpr vz::Size PICTURE{1136, 640};
    auto rays = on.add<vz::Sprite>({.at = on.center()}, "ui/result_rays");
    rays->size = {std::max(on.size.w, PICTURE.w), PICTURE.h};
    rays->opacity = opacity;
    return rays;
}
