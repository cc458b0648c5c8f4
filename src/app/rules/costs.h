#pragma once
#include "app/config/ConfigUtils.h"
#include "table/equipment.pb.h"

/// The experience that an artifact of this quality needs for a level. The lowest quality that artifacts have is 3.
inline int64_t artifactStepExp(const table::ArtifactLevelup& level, int64_t quality)
{
    switch (quality) {
    case 3:
        return level.quality_3_exp();
    case 4:
        return level.quality_4_exp();
    case 5:
        return level.quality_5_exp();
    case 6:
        return level.quality_6_exp();
    }
    return 0;
}

/// How much gold a player gets when he buys gold once more today, without lucky bonuses.
inline double goldFromNextPurchase(ConfigUtils& tables, int64_t playerLevel, int64_t purchasesToday)
{
    auto setting = [&](const char* key) { return tables.getVariable(key).number(); };
    double base = setting("BUY_GOLD_NUM") + setting("BUY_GOLD_LEVEL_NUM") * static_cast<double>(playerLevel);
    return base * (1 + setting("BUY_GOLD_TIMES_RATIO") * static_cast<double>(purchasesToday));
}
