#pragma once
#include <cstdint>
#include <functional>

namespace guildboss {

/// Offers one more fight. `bought` tells how many the player has bought today, since the price rises with them.
void buyFight(std::function<int64_t()> bought, std::function<void()> buy);

}
