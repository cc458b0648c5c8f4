#include "app/manager/Scene.h"
#include "vz/Stage.h"

void BaseScene::build()
{
    size = vz::Stage::get().size;
    auto layer = [this](int z) { return add<vz::Node>({.z = z}, size); };
    layerView_ = layer(0);
    layerDialog_ = layer(1);
    layerPop_ = layer(2);
    layerTop_ = layer(3);
}
