#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/rules/protocol.h"
#include "message/recruit.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/keepNewest.h"
#include "server/season.h"
#include "table/rewards.pb.h"

namespace server {

namespace {

Season season(Player& player)
{
    return seasonOf(player.server, activity_type::AC_SHAKE_DIAMOND);
}

/// Cleared when a new season begins.
save::Shakes& shakes(Player& player)
{
    auto& shakes = player.state.change<save::Shakes>();
    if (shakes.round() != season(player).from) {
        shakes.Clear();
        shakes.set_round(season(player).from);
    }
    return shakes;
}

auto& records(Server& server)
{
    return *server.state.change<msg::ShakeDiamondQueryRes>().mutable_records();
}

int query(Player& player, const msg::ShakeDiamondQueryReq&, msg::ShakeDiamondQueryRes& reply)
{
    reply.mutable_switch_()->set_start_time(season(player).from);
    reply.mutable_switch_()->set_end_time(season(player).to);
    reply.set_times(shakes(player).times());
    *reply.mutable_records() = player.server.state.get<msg::ShakeDiamondQueryRes>().records();
    return 0;
}

/// Shows everybody what a player has got.
void recordWin(Player& player, int64_t diamonds)
{
    constexpr int KEPT = 20;
    msg::ShakeDiamondNotify news;
    news.mutable_record()->set_name(player.info().nickname());
    news.mutable_record()->set_diamond(diamonds);
    auto& kept = records(player.server);
    *kept.Add() = news.record();
    keepNewest(kept, KEPT);
    for (auto& other : player.server.onlinePlayers())
        other->send(news);
}

/// Each shake of a season has a price and a prize of its own.
int shake(Player& player, const msg::ShakeDiamondReq&, msg::ShakeDiamondRes& reply)
{
    auto& mine = shakes(player);
    if (!season(player).isOpen(player.server.now()))
        return proto::NOT_HERE;
    if (mine.times() >= player.privilege(SHAKE_DIAMOND_VIP_ENTRY))
        return proto::LIMIT_REACHED;
    auto row = tables().row<table::ShakeDiamondInfo>(mine.times() + 1);
    if (!row)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, row->diamond()}}))
        return proto::NOT_ENOUGH;
    *reply.mutable_award() = roll(player.server, row->drop_id(), player.level());
    if (reply.award().empty())
        return proto::NOT_HERE;
    player.give(reply.award());
    mine.set_times(mine.times() + 1);
    recordWin(player, reply.award(0).amount());
    return 0;
}

/// Shows others a win of a bot, with the prize of one of the first four shakes. The bot neither pays nor gets anything.
int shakeAsBot(Player& bot)
{
    if (!season(bot).isOpen(bot.server.now()))
        return proto::NOT_YET;
    int64_t whichShake = bot.server.botRandom.between(1, 4);
    if (auto row = tables().row<table::ShakeDiamondInfo>(whichShake))
        for (auto& prize : roll(bot.server, row->drop_id(), bot.level()))
            recordWin(bot, prize.amount());
    return 0;
}
const BotRoutine shaking({.name = "shake", .from = 8, .every = 40 * MINUTE, .act = shakeAsBot});

Feature feature(FUNCTION_SHAKE_DIAMOND, [] {
    on<msg::ShakeDiamondQueryReq>(query);
    on<msg::ShakeDiamondReq>(shake);
});

}

}
