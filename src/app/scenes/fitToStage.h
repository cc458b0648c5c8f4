#pragma once
#include "app/manager/Scene.h"
#include "vz/Stage.h"

/// Gives a scene and its layers the size of the stage, after the window has changed its shape.
inline void fitToStage(BaseScene& scene)
{
    scene.size = vz::Stage::get().size;
    for (auto layer : {scene.getLayerView(), scene.getLayerDialog(), scene.getLayerPop(), scene.getLayerTop()})
        layer->size = scene.size;
}
