#pragma once
#include "app/rules/things.h"
#include "server/Player.h"

namespace server {

/// Price of a row that names it like a prize: "20,3,50".
inline std::vector<Price> pricesIn(std::string_view setting)
{
    std::vector<Price> prices;
    for (auto& each : prizesOf(Setting(setting)))
        prices.push_back({each.refer(), each.amount()});
    return prices;
}

/// What the purse can't hold would be lost.
bool fits(Player& player, const Price& gain);

/// Price of a row with a list of things, and one of how many of each.
inline std::vector<Price> pricesIn(const google::protobuf::RepeatedField<int64_t>& things,
                                   const google::protobuf::RepeatedField<int64_t>& amounts, int64_t times = 1)
{
    std::vector<Price> prices;
    for (int i = 0; i < std::min(things.size(), amounts.size()); i++)
        prices.push_back({things[i], amounts[i] * times});
    return prices;
}

}
