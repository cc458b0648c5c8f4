#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"

/// A whole number among the game's settings.
inline int64_t setting(const char* name, double fallback = 0)
{
    return static_cast<int64_t>(app.configUtils->getVariable(name).number(fallback));
}
