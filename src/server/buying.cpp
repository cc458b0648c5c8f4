#include "server/buying.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/costs.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/store.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/changes.h"
#include "server/mail.h"
#include "server/prices.h"
#include "server/prizeboxes.h"
#include "server/refusals.h"
#include "server/tasks.h"

namespace server {

int buyTimes(Player& player, const DailyPurchase& what, int64_t bought, int64_t more)
{
    if (more < 1)
        return proto::NOT_FOUND;
    if (more > what.most(player.info().vip()) - bought)
        return proto::LIMIT_REACHED;
    return player.pay({{ITEM_DIAMOND_ENTRY, what.cost(bought, more)}}) ? 0 : proto::NOT_ENOUGH;
}

namespace {

int queryGold(Player& player, const msg::QueryBuyGoldReq&, msg::QueryBuyGoldRes& reply)
{
    reply.set_used(player.daily().buy_gold_times());
    reply.set_max(player.privilege(GOLD_POINT_VIP_ENTRY));
    return 0;
}

/// Draws the factor by which the gold of one purchase is multiplied. How likely each factor is depends on the VIP
/// level.
int64_t drawGoldFactor(Player& player)
{
    struct Chance
    {
        int privilege; // its value is the chance in percent
        int64_t factor;
    };
    constexpr Chance CHANCES[] = {{1100, 5}, {1090, 3}, {1080, 2}};
    int64_t drawn = player.server.random.between(1, 100);
    int64_t upTo = 0; // the numbers up to this one stand for the factors so far
    for (auto [privilege, factor] : CHANCES) {
        upTo += player.privilege(privilege);
        if (drawn <= upTo)
            return factor;
    }
    return 1;
}

int buyGold(Player& player, const msg::BuyGoldReq& request, msg::BuyGoldRes& reply)
{
    int64_t bought = player.daily().buy_gold_times();
    if (int error = buyTimes(player, GOLD_PURCHASES, bought, request.num()))
        return error;
    for (int64_t i = 0; i < request.num(); i++) {
        double gold = goldFromNextPurchase(tables(), player.level(), bought + i);
        if (!fits(player, {ITEM_GOLD_ENTRY, std::llround(gold)}))
            return NO_ROOM; // for the whole purchase
        auto& result = *reply.add_results();
        result.set_ratio(drawGoldFactor(player));
        result.set_gold(std::llround(gold) * result.ratio());
        player.add(ITEM_GOLD_ENTRY, result.gold());
    }
    player.changeDaily().set_buy_gold_times(bought + request.num());
    reply.set_used(bought + request.num());
    reply.set_max(player.privilege(GOLD_POINT_VIP_ENTRY));
    count(player, TASK_POINT_GOLD, request.num());
    return 0;
}

/// Opens one of the boxes for buying gold often on the same day.
int getGoldBox(Player& player, const msg::GetBuyGoldBoxReq& request, msg::GetBuyGoldBoxRes& reply)
{
    auto& daily = player.changeDaily();
    int64_t opened = daily.buy_gold_box_status();
    int error = openPrizeBox(player, prizeBoxesOf("BUY_GOLD_PROGRESS_BOX"), daily.buy_gold_times(), request.idx() + 1,
                             opened, reply.mutable_prizes());
    daily.set_buy_gold_box_status(opened);
    return error;
}

/// The reply is empty: the client knows the prices of `ENERGY_PELLETS` itself.
int queryEnergy(Player&, const msg::QueryBuyEnergyReq&, msg::QueryBuyEnergyRes&)
{
    return 0;
}

int buyEnergy(Player& player, const msg::BuyEnergyReq& request, msg::BuyEnergyRes&)
{
    int64_t bought = player.daily().buy_energy_times();
    if (int error = buyTimes(player, ENERGY_PELLETS, bought, request.amount()))
        return error;
    player.changeDaily().set_buy_energy_times(bought + request.amount());
    player.add(ITEM_ENERGY_PELLET_ENTRY, request.amount());
    return 0;
}

int buyVitality(Player& player, const msg::BuyPowerReq& request, msg::BuyPowerRes&)
{
    int64_t bought = player.daily().buy_power_times();
    if (int error = buyTimes(player, VITALITY_PELLETS, bought, request.amount()))
        return error;
    player.changeDaily().set_buy_power_times(bought + request.amount());
    player.add(ITEM_VITALITY_PELLET_ENTRY, request.amount());
    return 0;
}

void beginDay(Player& player)
{
    auto& daily = player.changeDaily();
    int64_t opened = daily.buy_gold_box_status();
    auto left = takeUnopenedBoxes(player, prizeBoxesOf("BUY_GOLD_PROGRESS_BOX"), daily.buy_gold_times(), opened);
    mailUnclaimed(player, FUNCTION_GOLD_GIVE, std::move(left)); // the player has paid for them
    daily.set_buy_gold_times(0);
    daily.set_buy_gold_box_status(0);
    daily.set_buy_energy_times(0);
    daily.set_buy_power_times(0);
    daily.set_buy_explore_fight_times(0);
}

/// The red dot is on until the player has taken the day's first gold, which costs nothing.
void updateRedDots(Player& player)
{
    int64_t bought = player.daily().buy_gold_times();
    bool isOpen = hasLevelFor(player, FUNCTION_GOLD_GIVE);
    bool isNextFree = bought < GOLD_PURCHASES.most(player.info().vip()) && GOLD_PURCHASES.cost(bought, 1) == 0;
    setRedDot(player.state, proto::RED_GOLD, isOpen && isNextFree);
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::QueryBuyGoldReq>(queryGold);
    on<msg::BuyGoldReq>(buyGold);
    on<msg::QueryBuyEnergyReq>(queryEnergy);
    on<msg::BuyEnergyReq>(buyEnergy);
    on<msg::BuyPowerReq>(buyVitality);
});
Feature boxes(FUNCTION_GOLD_GIVE, [] { on<msg::GetBuyGoldBoxReq>(getGoldBox); });

}

}
