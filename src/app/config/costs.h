#pragma once
#include "table/equipment.pb.h"

/// Experience that an artifact of this quality needs for the level.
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
