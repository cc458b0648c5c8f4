#pragma once
#include "table/recruit.pb.h"

/// The price of one draw from a pool or of ten: an item and its amount. Players with enough tickets for all draws pay
/// with them, all others pay the whole price in the pool's currency, such as diamonds.
inline std::pair<int64_t, int64_t> priceOfDraw(const table::GachaInfo& pool, bool ten, int64_t ownedTickets)
{
    int64_t draws = ten ? 10 : 1;
    int64_t ticket = pool.rep_type();
    bool takesTickets = ticket != 0;
    if (takesTickets && ownedTickets >= draws)
        return {ticket, ten ? draws : pool.rep_num()}; // `rep_num` is 1 in all pools that take tickets
    return {pool.cost_type(), ten ? pool.ten_num() : pool.cost_num()};
}
