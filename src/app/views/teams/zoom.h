#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "table/heroes.pb.h"

namespace teams {

/// Brings a figure to that height. Small ones don't grow out of their kind.
inline float zoomTo(float height, int64_t image)
{
    constexpr float USUAL = 150, MOST = 1.35f;
    auto model = app.configUtils->getModelHeight(image);
    float tall = model && model->height_y() > 0 ? static_cast<float>(model->height_y()) : USUAL;
    return std::min(MOST * height / USUAL, height / tall);
}

}
