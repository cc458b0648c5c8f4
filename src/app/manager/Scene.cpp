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

/// A dialog waits in the queue for its turn. Any other panel opens at once: normally as a part of the top screen, so
/// that both close together, but while a dialog is open, on the layer above the dialogs.
void BaseScene::showPanel(const vz::Ptr<vz::Node>& panel)
{
    constexpr int ABOVE_THE_SCREEN = 10000;
    if (!panel)
        return;
    if (auto dialog = dynamic_cast<QueuedDialog*>(panel.get()))
        return app.dialogs->open(*dialog);
    if (!getTopView() || app.dialogs->getDialogOpened()) {
        layerPop_->attach(panel);
        return;
    }
    panel->z = ABOVE_THE_SCREEN;
    getTopView()->attach(panel);
}
