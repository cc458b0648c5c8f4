#include "app/config/localized.h"
#include "app/manager/constants/items.h"
#include "app/rules/protocol.h"
#include "message/player.pb.h"
#include "server/Feature.h"
#include "server/refusals.h"
#include "vz/ranges.h"
#include "vz/trim.h"

namespace server {

namespace {

struct Gift
{
    const char* code;
    std::vector<Price> content;
};

const std::vector<Gift>& gifts()
{
    static const std::vector<Gift> gifts{{"晨燈", {{ITEM_DIAMOND_ENTRY, 100}, {ITEM_GOLD_ENTRY, 10000}}}};
    return gifts;
}

/// Each player can use a code once. He may type it in simplified Chinese, and a pasted one may have blanks around it.
int redeem(Player& player, const msg::GetGiftReq& request, msg::GetGiftRes& reply)
{
    auto code = simplified(vz::trimmed(request.gift_code()));
    auto gift = std::ranges::find(gifts(), code, [](const Gift& gift) { return simplified(gift.code); });
    if (gift == gifts().end())
        return NO_SUCH_CODE;
    auto& used = *player.state.change<save::Gifts>().mutable_codes();
    if (vz::contains(used, gift->code))
        return CODE_USED;
    *used.Add() = gift->code;
    for (auto [item, amount] : gift->content)
        player.give(TYPE_ITEM, item, amount, reply.mutable_prizes());
    return 0;
}

Feature feature(ALWAYS_OPEN, [] { on<msg::GetGiftReq>(redeem); });

}

}
