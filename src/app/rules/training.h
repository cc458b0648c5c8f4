#pragma once
#include "app/config/tables.h"
#include "table/talents.pb.h"
#include <algorithm>

/// The limits of training for a hero's level. Below the first level with a row, the limits of that level are used.
inline const table::TalentAttrMax* trainingCeiling(int64_t vocation, int64_t level)
{
    constexpr int64_t FIRST_LEVEL = 32;
    return tables().row<table::TalentAttrMax>(vocation, std::max(level, FIRST_LEVEL));
}
