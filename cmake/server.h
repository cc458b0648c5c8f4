// Precompiled into the server.
#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "models.h"
#include "save/save.pb.h"
