#pragma once
#include "app/manager/constants/prizes.h"
#include <cstdint>

/// False for a thing that an update has removed from the tables. Saved worlds may still contain it.
bool exists(int64_t entry, int64_t category = TYPE_ITEM);
