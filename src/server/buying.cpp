#include "app/config/costs.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/protocol.h"
#include "message/store.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/tasks.h"
#include "vz/bits.h"

namespace server {

namespace {

/// What diamonds pay for more of something that has a price list and a daily limit.
int payMore(Player& player, const char* prices, int64_t bought, int64_t more, int64_t limit)
{
    if (more < 1 || more > limit)
        return proto::NOT_FOUND;
    if (bought + more > limit)
        return proto::LIMIT_REACHED;
    auto tiers = app.configUtils->getVariable(prices).pairs();
    if (tiers.empty())
        return proto::NOT_HERE;
    auto cost = static_cast<int64_t>(priceOfMore(tiers, bought, more));
    return player.pay({{ITEM_DIAMOND_ENTRY, cost}}) ? 0 : proto::NOT_ENOUGH;
}

int queryGold(Player& player, const msg::QueryBuyGoldReq&, msg::QueryBuyGoldRes& reply)
{
    reply.set_used(player.daily().buy_gold_times());
    reply.set_max(player.privilege(GOLD_POINT_VIP_ENTRY));
    return 0;
}

/// How many times its gold one purchase yields, by the chances in percent of the four privileges.
int64_t luck(Player& player)
{
    constexpr std::pair<int, int64_t> CHANCES[] = {{1100, 5}, {1090, 3}, {1080, 2}};
    int64_t drawn = player.server.random.between(1, 100);
    for (auto [privilege, times] : CHANCES) {
        drawn -= player.privilege(privilege);
        if (drawn <= 0)
            return times;
    }
    return 1;
}

int buyGold(Player& player, const msg::BuyGoldReq& request, msg::BuyGoldRes& reply)
{
    int64_t bought = player.daily().buy_gold_times();
    int64_t limit = player.privilege(GOLD_POINT_VIP_ENTRY);
    if (int refusal = payMore(player, "BUY_GOLD_COST", bought, request.num(), limit))
        return refusal;
    for (int64_t i = 0; i < request.num(); i++) {
        double gold = goldOfPurchase(*app.configUtils, player.level(), bought + i);
        auto& result = *reply.add_results();
        result.set_ratio(luck(player));
        result.set_gold(std::llround(gold) * result.ratio());
        player.add(ITEM_GOLD_ENTRY, result.gold());
    }
    player.daily().set_buy_gold_times(bought + request.num());
    reply.set_used(bought + request.num());
    reply.set_max(limit);
    count(player, TASK_POINT_GOLD, request.num());
    return 0;
}

int getGoldBox(Player& player, const msg::GetBuyGoldBoxReq& request, msg::GetBuyGoldBoxRes& reply)
{
    auto boxes = app.configUtils->getVariable("BUY_GOLD_PROGRESS_BOX").pairs();
    int64_t position = request.idx() + 1;
    if (position < 1 || position > static_cast<int64_t>(boxes.size()) || boxes[position - 1].size() < 2)
        return proto::NOT_FOUND;
    auto& daily = player.daily();
    if (static_cast<double>(daily.buy_gold_times()) < boxes[position - 1][0])
        return proto::NOT_YET;
    if (vz::hasBit(daily.buy_gold_box_status(), position))
        return proto::ALREADY_DONE;
    daily.set_buy_gold_box_status(static_cast<int64_t>(vz::withBit(daily.buy_gold_box_status(), position)));
    *reply.mutable_prizes() = roll(player.server, static_cast<int64_t>(boxes[position - 1][1]), player.level());
    player.give(reply.prizes());
    return 0;
}

int queryEnergy(Player&, const msg::QueryBuyEnergyReq&, msg::QueryBuyEnergyRes&)
{
    return 0;
}

int buyEnergy(Player& player, const msg::BuyEnergyReq& request, msg::BuyEnergyRes&)
{
    int64_t bought = player.daily().buy_energy_times();
    if (int refusal =
            payMore(player, "BUY_ENERGY_COST", bought, request.amount(), player.privilege(VIP_BUY_ENERGY_LIMITED)))
        return refusal;
    player.daily().set_buy_energy_times(bought + request.amount());
    player.add(ITEM_ENERGY_PELLET_ENTRY, request.amount());
    return 0;
}

int buyVitality(Player& player, const msg::BuyPowerReq& request, msg::BuyPowerRes&)
{
    int64_t bought = player.daily().buy_power_times();
    if (int refusal =
            payMore(player, "BUY_POWER_COST", bought, request.amount(), player.privilege(VIP_BUY_VITALITY_LIMITED)))
        return refusal;
    player.daily().set_buy_power_times(bought + request.amount());
    player.add(ITEM_VITALITY_PELLET_ENTRY, request.amount());
    return 0;
}

void beginDay(Player& player)
{
    auto& daily = player.daily();
    daily.set_buy_gold_times(0);
    daily.set_buy_gold_box_status(0);
    daily.set_buy_energy_times(0);
    daily.set_buy_power_times(0);
    daily.set_buy_explore_fight_times(0);
}

Feature feature([] {
    at(Moment::Created, beginDay);
    at(Moment::NewDay, beginDay);
    on<msg::QueryBuyGoldReq>(queryGold);
    on<msg::BuyGoldReq>(buyGold);
    on<msg::GetBuyGoldBoxReq>(getGoldBox);
    on<msg::QueryBuyEnergyReq>(queryEnergy);
    on<msg::BuyEnergyReq>(buyEnergy);
    on<msg::BuyPowerReq>(buyVitality);
});

}

}
