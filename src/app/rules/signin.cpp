#include "app/rules/signin.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/rewards.pb.h"

/// Each row is for players up to its level. Players above all these levels get the row with the lowest.
const table::HonorSigninInfo* honorTier(int64_t level)
{
    std::vector<const table::HonorSigninInfo*> tiers;
    for (auto& row : tables().getTable<table::HonorSigninInfo>())
        tiers.push_back(&row);
    if (tiers.empty())
        return nullptr;
    std::ranges::sort(tiers, {}, &table::HonorSigninInfo::level);
    auto covering = std::ranges::find_if(tiers, [level](auto tier) { return tier->level() >= level; });
    return covering == tiers.end() ? tiers.front() : *covering;
}
