// Precompiled into the server.
#pragma once
#include "models.h"
#include "save/save.pb.h"
