#pragma once
#include "vz/Storage.h"
#include <string>

/// The developers' switch: more controls in fights, and commands to the server.
inline bool isDeveloper()
{
    return vz::Storage::get().isOn("GM");
}

/// Where this device keeps what proves that its accounts are its own; whoever empties the storage spares it.
inline constexpr const char* DEVICE_SECRET = "device_secret";

/// Sends every line of the log there from now on, until the other side ends it.
void startSocketDebugFun(const std::string& host, const std::string& port);
