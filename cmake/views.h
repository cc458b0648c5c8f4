// Precompiled into the screens.
#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/views/common/kit.h"
#include "models.h"
#include "vz/GridView.h"
