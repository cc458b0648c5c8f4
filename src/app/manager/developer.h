#pragma once
#include "vz/Storage.h"
#include <string>

/// The developers' switch: more controls in fights, and commands to the server.
inline bool isDeveloper()
{
    return vz::Storage::get().isOn("GM");
}

/// Sends every line of the log there from now on, until the other side ends it.
void startSocketDebugFun(const std::string& host, const std::string& port);
