#include "app/manager/WaitLoading.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/common.h"

void WaitLoading::show(const std::string& text)
{
    close();
    auto made = app.scene ? vz::Screens::make(WAIT_LOADING.name, WAIT_LOADING.with(text)) : nullptr;
    if (made)
        shown_ = app.scene->getLayerTop()->attach(made);
}

void WaitLoading::showAndGoOn()
{
    show();
    if (shown_)
        shown_->touchable = false;
}

void WaitLoading::close()
{
    if (shown_)
        shown_->remove();
    shown_ = nullptr;
}
