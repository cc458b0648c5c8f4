#pragma once
#include "app/manager/constants/prizes.h"
#include <cstdint>

/// Whether the tables have this item, hero and so on. Saved worlds may still contain some that an update has removed.
bool exists(int64_t entry, int64_t category = TYPE_ITEM);
