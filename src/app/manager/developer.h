#pragma once
#include "vz/Storage.h"
#include <string>

/// Whether the developers' controls are shown: more buttons in fights, and commands to the server.
inline bool isDeveloper()
{
    return vz::Storage::get().isOn("GM");
}

/// The storage key of the secret that proves that the accounts of this device are its own. It has to survive when the
/// storage is cleared.
inline constexpr const char* DEVICE_SECRET = "device_secret";

/// Sends all further lines of the log to that address, until the other side ends the connection.
void startSocketDebugFun(const std::string& host, const std::string& port);
