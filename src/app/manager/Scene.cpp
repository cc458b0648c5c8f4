#include "app/manager/Scene.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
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

void BaseScene::showPanel(const vz::Ptr<vz::Node>& panel)
{
    if (!panel)
        return;
    if (auto dialog = dynamic_cast<QueuedDialog*>(panel.get()))
        app.dialogs->open(*dialog);
    else
        layerPop_->attach(panel);
}
