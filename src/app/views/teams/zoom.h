#pragma once
#include "app/views/common/Role.h"

namespace teams {

/// The scale that gives a figure this height. But small kinds aren't enlarged much more than others, and stay smaller.
inline float zoomTo(float height, int64_t image)
{
    constexpr float USUAL_HEIGHT = 150;
    float usualZoom = height / USUAL_HEIGHT, largestZoom = 1.35f * usualZoom;
    return zoomToFit(height, image, largestZoom);
}

}
