#pragma once
#include "app/config/tables.h"
#include "table/talents.pb.h"
#include <algorithm>

/// How far training can take a hero of that level; the youngest are trained like those of the first level that has a row.
inline const table::TalentAttrMax* trainingCeiling(int64_t vocation, int64_t level)
{
    constexpr int64_t FIRST_LEVEL = 32;
    return tables().row<table::TalentAttrMax>(vocation, std::max(level, FIRST_LEVEL));
}
