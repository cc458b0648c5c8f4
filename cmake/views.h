// Precompiled into the screens.
#pragma once
#include "app/manager/Scene.h"
#include "app/manager/texts.h"
#include "app/models/RoleBase.h"
#include "app/views/common/kit.h"
#include "models.h"
#include "vz/GridView.h"
