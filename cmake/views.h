// Precompiled into the screens.
#pragma once
#include "models.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/views/common/kit.h"
