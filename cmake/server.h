// Precompiled into the server.
#pragma once
#include "models.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "save/save.pb.h"
