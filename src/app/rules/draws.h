#pragma once
#include "table/draws.pb.h"

/// What a draw from a pool costs, or ten at once: the item, and how much of it. Tickets go first; they and diamonds
/// are never mixed.
inline std::pair<int64_t, int64_t> priceOfDraw(const table::GachaInfo& pool, bool ten, int64_t ownedTickets)
{
    constexpr int64_t TEN = 10;
    if (pool.rep_type() && ownedTickets >= (ten ? TEN : 1))
        return {pool.rep_type(), ten ? TEN : pool.rep_num()};
    return {pool.cost_type(), ten ? pool.ten_num() : pool.cost_num()};
}
