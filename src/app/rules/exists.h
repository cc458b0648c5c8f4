#pragma once
#include "app/manager/constants/prizes.h"
#include <cstdint>

/// False for a thing that an update has taken away: the world may still name it.
bool exists(int64_t entry, int64_t category = TYPE_ITEM);
