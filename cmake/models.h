// Precompiled into the models, the screens and the server: what nearly every file there reads, and what changes seldom.
// Of the messages only the commonest: what a precompiled header brings costs every file time, also those that don't use
// it.
#pragma once
#include "app/manager/App.h"
#include "app/manager/events/role.h"
#include "rules.h"
#include <any>
