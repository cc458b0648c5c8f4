#pragma once
#include <cstdint>

namespace table {
class StoreGoodsInfo;
}

namespace store {

/// Asks before one bundle of a slot is bought; and how many are wanted. The slot's counts are the server's.
void buyOne(const table::StoreGoodsInfo& goods, int64_t slot);
void buySeveral(const table::StoreGoodsInfo& goods, int64_t slot, int64_t sold);

}
