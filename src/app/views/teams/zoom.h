#pragma once
#include "app/views/common/Role.h"

namespace teams {

/// The scale that gives a figure this height. Small kinds stay smaller: they are hardly enlarged more than a figure of
/// the usual height.
inline float zoomTo(float height, int64_t image)
{
    constexpr float USUAL_HEIGHT = 150, HARDLY_MORE = 1.35f;
    float usualZoom = height / USUAL_HEIGHT;
    return zoomToFit(height, image, HARDLY_MORE * usualZoom);
}

}
