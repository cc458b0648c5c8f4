#pragma once
#include "app/config/ConfigUtils.h"

/// The data tables of this program, for everybody who needs no more of the game: tables().getItemInfoByEntry(entry).
ConfigUtils& tables();
/// The files that they are read from.
Configs& tableFiles();

/// A whole number among the game's settings.
int64_t setting(const char* name, double fallback = 0);
