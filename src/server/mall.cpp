#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/rules/protocol.h"
#include "message/store.pb.h"
#include "server/Feature.h"
#include "server/replyFromState.h"
#include "table/stores.pb.h"

namespace server {

namespace {

constexpr int64_t UNLIMITED = 999; // more than anybody buys in a day

/// How many of these goods the player may buy in a day. The privilege has pairs of goods and count, where 0 is no
/// limit.
int64_t limitOf(Player& player, int64_t goods)
{
    for (auto& pair : Setting(player.privilegeText(VIP_MALL_LIMIT_ENTRY)).pairs())
        if (pair.size() == 2 && pair[0] == static_cast<double>(goods) && pair[1] > 0)
            return static_cast<int64_t>(pair[1]);
    return UNLIMITED;
}

/// How many of these goods the player has bought today.
msg::MallGoodsState& boughtOf(Player& player, int64_t goods)
{
    auto& list = *player.state.change<msg::MallQueryRes>().mutable_goods_list();
    auto found = std::ranges::find(list, goods, &msg::MallGoodsState::goods_entry);
    auto& state = found == list.end() ? *list.Add() : *found;
    state.set_goods_entry(goods);
    return state;
}

int buy(Player& player, const msg::MallBuyGoodsReq& request, msg::MallBuyGoodsRes&)
{
    auto goods = tables().getMallGoodsInfoConfigByEntry(request.goods_entry());
    int64_t count = request.goods_buy_count();
    if (!goods || count < 1 || count > UNLIMITED)
        return proto::NOT_FOUND;
    if (player.level() < goods->level_limit())
        return proto::LEVEL_TOO_LOW;
    auto& state = boughtOf(player, goods->entry());
    if (state.goods_buy_count() + count > limitOf(player, goods->entry()))
        return proto::LIMIT_REACHED;
    auto tiers = Setting(goods->item_price()).pairs();
    if (tiers.empty()) // not for sale on this server
        return proto::NOT_HERE;
    // The price rises with each piece that the player has bought today.
    auto cost = priceOfMore(tiers, state.goods_buy_count(), count);
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    state.set_goods_buy_count(state.goods_buy_count() + count);
    player.give(goods->category(), goods->item_id(), goods->item_amount() * count);
    return 0;
}

void beginDay(Player& player)
{
    player.state.change<msg::MallQueryRes>().clear_goods_list();
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    on(replyFromState<msg::MallQueryReq, msg::MallQueryRes>);
    on<msg::MallBuyGoodsReq>(buy);
});

}

}
