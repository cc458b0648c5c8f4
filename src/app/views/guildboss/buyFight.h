#pragma once
#include <cstdint>
#include <functional>

namespace guildboss {

/// Buys one more fight. The price can rise with each purchase of the day.
void buyFight(std::function<int64_t()> bought, std::function<void()> buy);

}
