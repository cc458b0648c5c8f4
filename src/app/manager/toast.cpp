#include "app/manager/toast.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/common.h"

void toast(const std::string& message, vz::Color color)
{
    if (!app.scene)
        return;
    if (auto made = vz::Screens::make(TOAST.name, TOAST.with(message, color)))
        app.toasts->open(made);
}

void toast(int64_t textId)
{
    toast(text(textId));
}
