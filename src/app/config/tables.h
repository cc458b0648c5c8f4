#pragma once
#include "app/config/ConfigUtils.h"

/// The program's data tables, for code that needs nothing else of the game: tables().getItemInfoByEntry(entry).
ConfigUtils& tables();
/// The files of these tables.
Configs& tableFiles();

/// A setting that is a whole number.
int64_t setting(const char* name, double fallback = 0);
