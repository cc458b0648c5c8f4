// Precompiled for the screens.
#pragma once
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/models/RoleBase.h"
#include "app/views/common/kit.h"
#include "models.h"
#include "vz/GridView.h"
