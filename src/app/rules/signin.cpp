#include "app/rules/signin.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/rewards.pb.h"

/// Each row is for players up to its level; the last one's is the highest level that players can reach.
static const table::HonorSigninInfo* honorTier(int64_t level)
{
    std::vector<const table::HonorSigninInfo*> tiers;
    for (auto& row : tables().getTable<table::HonorSigninInfo>())
        tiers.push_back(&row);
    if (tiers.empty())
        return nullptr;
    std::ranges::sort(tiers, {}, &table::HonorSigninInfo::level);
    auto covering = std::ranges::find_if(tiers, [level](auto tier) { return tier->level() >= level; });
    return covering == tiers.end() ? tiers.front() : *covering; // `end` only for a level that no player can have
}

std::vector<HonorGift> honorGifts(int64_t level)
{
    std::vector<HonorGift> gifts;
    auto tier = honorTier(level);
    for (auto& gift : Setting(tier ? tier->daily_desc() : "").pairs())
        if (gift.size() >= 4)
            gifts.push_back({.product = static_cast<int64_t>(gift[0]),
                             .points = static_cast<int64_t>(gift[1]),
                             .content = static_cast<int64_t>(gift[2]),
                             .timesADay = static_cast<int64_t>(gift[3])});
    return gifts;
}

std::vector<PrizeBox> honorBoxes(int64_t level)
{
    auto tier = honorTier(level);
    return prizeBoxesOf(Setting(tier ? tier->weekly_desc() : ""));
}
