// Precompiled for the models and the screens: headers that nearly all files there need, and that seldom change.
// Only the most common messages, as each header here takes time for every file, even if it isn't used there.
#pragma once
#include "app/manager/App.h"
#include "app/manager/events/role.h"
#include "rules.h"
#include <any>
