#include "app/rules/wish.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/recruit.pb.h"

const table::DipperLevelInfo* treeLevelOf(int64_t growth)
{
    const table::DipperLevelInfo* last = nullptr;
    for (auto& level : tables().getDipperLevelInfos()) {
        last = &level;
        if (level.exp() > growth)
            break;
    }
    return last;
}
