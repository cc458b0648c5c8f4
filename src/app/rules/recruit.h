#pragma once
#include "table/recruit.pb.h"

/// The price of one draw from a pool or of ten: an item and its amount. Players with enough tickets for all draws pay
/// with them, all others pay the whole price in the pool's currency, such as diamonds.
inline std::pair<int64_t, int64_t> priceOfDraw(const table::GachaInfo& pool, bool ten, int64_t ownedTickets)
{
    constexpr int64_t TICKETS_FOR_TEN = 10; // one for each draw
    bool takesTickets = pool.rep_type() != 0;
    int64_t tickets = ten ? TICKETS_FOR_TEN : pool.rep_num();
    if (takesTickets && ownedTickets >= tickets)
        return {pool.rep_type(), tickets};
    return {pool.cost_type(), ten ? pool.ten_num() : pool.cost_num()};
}
