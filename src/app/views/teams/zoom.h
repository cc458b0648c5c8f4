#pragma once
#include "app/views/common/Role.h"

namespace teams {

/// Brings a figure to that height. Small ones don't grow out of their kind.
inline float zoomTo(float height, int64_t image)
{
    constexpr float USUAL = 150, MOST = 1.35f;
    return zoomBelow(height, image, MOST * height / USUAL);
}

}
