// Precompiled into the screens.
#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/views/common/kit.h"
#include "models.h"
