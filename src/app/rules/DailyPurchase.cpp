#include "app/rules/DailyPurchase.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/vip.h"

namespace {

/// The prices of the purchases in their order: pairs of a price, and for how many it holds.
std::vector<Setting::Numbers> tiersOf(const DailyPurchase& what)
{
    auto pairs = tables().getVariable(what.prices).pairs();
    std::erase_if(pairs, [](auto& pair) { return pair.size() < 2; });
    if (what.form == DailyPurchase::Numbered) // here a pair is a purchase's number and its price
        for (auto& pair : pairs)
            pair = {pair[1], 1};
    return pairs;
}

}

int64_t DailyPurchase::most(int64_t vip) const
{
    // Beyond the list of prices a purchase would cost nothing.
    double priced = 0;
    for (auto& tier : tiersOf(*this))
        priced += tier[1];
    return std::min(privilegeAt(privilege, vip), static_cast<int64_t>(priced));
}

int64_t DailyPurchase::cost(int64_t bought, int64_t more) const
{
    auto tiers = tiersOf(*this);
    int64_t cost = 0;
    for (int64_t purchase = bought + 1; purchase <= bought + more; purchase++)
        cost += priceOf(tiers, purchase, BeyondPriceList::Free);
    return cost;
}
