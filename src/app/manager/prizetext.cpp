#include "app/manager/prizetext.h"
#include "vz/Text.h"

msg::ClientPrizeEntry parsePrize(std::string_view words, std::string_view sign)
{
    msg::ClientPrizeEntry prize;
    auto parts = vz::split(words, sign);
    if (parts.size() < 3)
        return prize;
    auto number = [&parts](size_t i) { return static_cast<int64_t>(vz::toNumber(parts[i]).value_or(0)); };
    prize.set_category(number(0));
    prize.set_refer(number(1));
    prize.set_amount(number(2));
    return prize;
}

Prizes parsePrizes(std::string_view words)
{
    Prizes prizes;
    for (auto& each : vz::split(words, "|"))
        prizes.push_back(parsePrize(each));
    return prizes;
}
