#pragma once
#include "app/views/common/Role.h"

namespace teams {

/// The scale that gives a figure this height, with a limit, so that small kinds stay small.
inline float zoomTo(float height, int64_t image)
{
    constexpr float USUAL = 150, MAXIMUM = 1.35f;
    return zoomToFit(height, image, MAXIMUM * height / USUAL);
}

}
