#pragma once
#include "app/rules/displayInfo.h"
#include "server/Player.h"

namespace server {

/// Prices in a column that is written like prizes: "20,3,50;20,1,900" means 50 of item 3 and 900 of item 1. The 20 is
/// the category of items; players pay with nothing else.
inline std::vector<Price> pricesIn(std::string_view setting)
{
    std::vector<Price> prices;
    for (auto& each : prizesOf(Setting(setting)))
        prices.push_back({each.refer(), each.amount()});
    return prices;
}

/// Whether the player can hold this much more.
bool fits(Player& player, const Price& gain);

/// The price in two columns: one lists the items, the other how many of each.
inline std::vector<Price> pricesIn(const google::protobuf::RepeatedField<int64_t>& things,
                                   const google::protobuf::RepeatedField<int64_t>& amounts, int64_t times = 1)
{
    std::vector<Price> prices;
    for (int i = 0; i < std::min(things.size(), amounts.size()); i++)
        prices.push_back({things[i], amounts[i] * times});
    return prices;
}

}
