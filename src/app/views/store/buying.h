#pragma once
#include <cstdint>

namespace table {
class StoreGoodsInfo;
}

namespace store {

/// `buyOne` asks for confirmation; `buySeveral` also asks how many. `slot` and `sold` are the server's numbers.
void buyOne(const table::StoreGoodsInfo& goods, int64_t slot);
void buySeveral(const table::StoreGoodsInfo& goods, int64_t slot, int64_t sold);

}
