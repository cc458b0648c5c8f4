#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Sockets.h"

App::App()
    : sockets(std::make_unique<Sockets>()), dialogs(std::make_unique<DialogQueue>()),
      toasts(std::make_unique<ToastQueue>())
{}
App::~App() = default;

App app;
