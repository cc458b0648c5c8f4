#pragma once
#include "vz/Owner.h"
#include <functional>

/// Sends the request now, and again after every reconnect: the state may have changed without a notification.
void requestNowAndAfterReconnect(vz::Owner& screen, std::function<void()> ask);
