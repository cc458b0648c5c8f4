#include "app/rules/relics.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "message/login.pb.h"
#include "table/equipment.pb.h"
#include <algorithm>

const table::ArtifactInfo* nextAge(const table::ArtifactInfo& relic)
{
    for (auto& other : tables().getTable<table::ArtifactInfo>())
        if (relic.catalog() && other.catalog() == relic.catalog() && other.quality() == relic.quality() + 1)
            return &other;
    return nullptr;
}

bool canMelt(const msg::ArtifactRecord& relic)
{
    return !relic.hero_entry() && !relic.level() && !relic.exp() && !relic.refine_level() && !relic.refine_part() &&
           std::ranges::all_of(relic.gemstone(), [](int64_t gem) { return gem == 0; });
}
