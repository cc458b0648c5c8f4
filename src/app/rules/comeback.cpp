#include "app/rules/comeback.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/rewards.pb.h"
#include "vz/Text.h"

int64_t returnGiftDrop(int64_t vip)
{
    int64_t drop = 0;
    for (auto& gift : tables().getVariable("OLD_PLAYER_BACK_BIND_REWARDS").pairs()) // VIP level, drop
        if (gift.size() > 1 && gift[0] == static_cast<double>(vip))
            drop = static_cast<int64_t>(gift[1]);
    return drop;
}

/// "5,6,7" is the range from 5 to 7.
static bool isWithin(const std::string& bounds, int64_t value)
{
    auto ends = vz::split(bounds, ",");
    return vz::toNumber(ends.front()).value_or(0) <= static_cast<double>(value) &&
           static_cast<double>(value) <= vz::toNumber(ends.back()).value_or(0);
}

std::optional<int64_t> returnRebate(int64_t vip, int64_t money)
{
    if (money <= 0)
        return 0;
    for (auto& row : tables().getTable<table::OldPlayerBackReturnPercent>())
        if (isWithin(row.vip(), vip) && isWithin(row.sum(), money))
            return money * DIAMONDS_PER_MONEY * row.ratio() / 100;
    return {};
}
