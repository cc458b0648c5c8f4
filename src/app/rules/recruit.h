#pragma once
#include "table/recruit.pb.h"

/// The price of one draw from a pool or of ten: an item and its amount. Tickets are used first. They can't be mixed
/// with diamonds.
inline std::pair<int64_t, int64_t> priceOfDraw(const table::GachaInfo& pool, bool ten, int64_t ownedTickets)
{
    constexpr int64_t TEN = 10;
    int64_t ticket = pool.rep_type(); // 0: this pool takes none
    if (ticket && ownedTickets >= (ten ? TEN : 1))
        return {ticket, ten ? TEN : pool.rep_num()};
    return {pool.cost_type(), ten ? pool.ten_num() : pool.cost_num()};
}
