#include "app/config/DungeonOffer.h"
#include "app/config/Setting.h"

namespace {

/// Reads two numbers, such as "20,40". A missing one is 0.
std::pair<int64_t, int64_t> pairOf(const std::string& text)
{
    auto parts = Setting(text).parts(',');
    auto part = [&](size_t i) { return i < parts.size() ? static_cast<int64_t>(Setting(parts[i]).number()) : 0; };
    return {part(0), part(1)};
}

}

std::optional<DungeonOffer> DungeonOffer::find(std::string_view range, int64_t purchase)
{
    // "1,1:20,450:20,40:0:10|2,2:...": the first and the last purchase, category and item, the least and the largest
    // amount, the price, the discount.
    for (auto& tier : Setting(range).parts('|')) {
        auto parts = Setting(tier).parts(':');
        if (parts.size() < 4)
            continue;
        DungeonOffer offer;
        std::tie(offer.min_times, offer.max_times) = pairOf(parts[0]);
        std::tie(offer.category, offer.item_id) = pairOf(parts[1]);
        std::tie(offer.min_num, offer.max_num) = pairOf(parts[2]);
        offer.cost_num = static_cast<int64_t>(Setting(parts[3]).number());
        offer.discount = parts.size() > 4 ? Setting(parts[4]).number() : 0;
        if (offer.min_times <= purchase && purchase <= offer.max_times)
            return offer;
    }
    return {};
}
