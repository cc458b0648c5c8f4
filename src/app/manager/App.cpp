#include "app/manager/App.h"
#include "app/manager/Dialogs.h"

App::App() : dialogs(std::make_unique<DialogQueue>()), toasts(std::make_unique<ToastQueue>()) {}
App::~App() = default;

App app;
