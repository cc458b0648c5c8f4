#include "app/manager/App.h"
#include "app/config/tables.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Sockets.h"
#include "app/manager/VantorPlaySdk.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/WaitLoading.h"

App::App()
    : sockets(std::make_unique<Sockets>()), configs(&tableFiles()), configUtils(&tables()),
      dialogs(std::make_unique<DialogQueue>()), toasts(std::make_unique<Toasts>()),
      waitLoading(std::make_unique<WaitLoading>()), vantorsdk(std::make_shared<VantorSdk>()),
      vantorplaysdk(std::make_unique<VantorPlaySdk>())
{}
App::~App() = default;
App& App::operator=(App&&) = default;

App app;
