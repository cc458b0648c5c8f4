#include "server/cards.h"
#include "app/manager/constants/fights.h"
#include "app/models/logic/constants.h"
#include "app/rules/protocol.h"
#include "message/ranking.pb.h"
#include "server/Feature.h"
#include "server/fights.h"

namespace server {

namespace {

/// Who has set up no line-up of that kind is shown with the main one.
int queryPlayer(Player& player, const msg::QueryPlayerInfoReq& request, msg::QueryPlayerInfoRes& reply)
{
    auto who = player.server.player(request.owner());
    if (!who)
        return proto::NOT_FOUND;
    describe(player, *who, request.lineup_entry(), reply);
    if (reply.lineups().hero().empty() && request.lineup_entry())
        describe(player, *who, LINEUP_TYPE_MAIN, reply);
    return 0;
}

/// The heroes of his main line-up in full.
int queryHeroes(Player& player, const msg::QueryLineupInfoReq& request, msg::QueryLineupInfoRes& reply)
{
    auto who = player.server.player(request.owner());
    if (!who)
        return proto::NOT_FOUND;
    for (int64_t entry : who->info().units())
        if (auto hero = entry ? who->hero(entry) : nullptr)
            *reply.add_lineups() = *hero;
    return 0;
}

/// A friendly fight: nobody steers, and nothing is won but the fight.
int duel(Player& player, const msg::PkReq& request, msg::PkRes& reply)
{
    auto other = player.server.player(idOf(request.defender()));
    if (!other || other.get() == &player)
        return proto::NOT_FOUND;
    auto results =
        decide(player.server, fightBetween(player, FIGHT_TYPE_PK, LINEUP_TYPE_MAIN, *other, LINEUP_TYPE_MAIN));
    if (results.empty())
        return proto::NOT_YET;
    *reply.mutable_result() = results[0];
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::QueryPlayerInfoReq>(queryPlayer);
    on<msg::QueryLineupInfoReq>(queryHeroes);
    on<msg::PkReq>(duel);
});

}

}
