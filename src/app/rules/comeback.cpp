#include "app/rules/comeback.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/rewards.pb.h"
#include "vz/Text.h"

/// The gift for a player who has returned, as a drop; 0: none. It depends on the VIP level that he had before.
int64_t returnedPlayersGift(int64_t formerVip)
{
    enum Column { VIP, DROP, COLUMNS };
    int64_t drop = 0;
    for (auto& gift : tables().getVariable("OLD_PLAYER_BACK_BIND_REWARDS").pairs())
        if (gift.size() >= COLUMNS && gift[VIP] == static_cast<double>(formerVip))
            drop = static_cast<int64_t>(gift[DROP]);
    return drop;
}

/// "5,6,7" is the range from 5 to 7.
static bool isWithin(const std::string& bounds, int64_t value)
{
    auto ends = vz::split(bounds, ",");
    return vz::toNumber(ends.front()).value_or(0) <= static_cast<double>(value) &&
           static_cast<double>(value) <= vz::toNumber(ends.back()).value_or(0);
}

/// The diamonds that a player who has returned gets for the money that he had paid before. Empty if the table has no
/// row for his VIP level and money: the dialog then keeps the number that it shows.
std::optional<int64_t> returnedPlayersRebate(int64_t formerVip, int64_t money)
{
    if (money <= 0)
        return 0;
    for (auto& row : tables().getTable<table::OldPlayerBackReturnPercent>())
        if (isWithin(row.vip(), formerVip) && isWithin(row.sum(), money))
            return money * DIAMONDS_PER_MONEY * row.ratio() / 100;
    return {};
}
