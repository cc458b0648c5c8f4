#pragma once
#include "app/manager/TimeUtils.h"
#include "vz/Events.h"
#include <memory>

class BaseScene;
class DialogQueue;
class ToastQueue;

/// What the whole game shares: `app.events`, `app.scene`, the long-lived models.
/// Whoever needs more of a member than to pass it on includes its own header.
struct App
{
    vz::Events events;
    TimeUtils timeUtils;

    BaseScene* scene = nullptr; // the running one
    std::unique_ptr<DialogQueue> dialogs;
    std::unique_ptr<ToastQueue> toasts;

    App();
    ~App();
};

extern App app;
