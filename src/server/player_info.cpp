/*
 * Answers requests to look at another player, from a card with the line-up down to a single hero,
 * and lets two players fight without a prize. Each handler finds the other player by the request,
 * replies NOT_FOUND if there is none, and otherwise fills the reply and returns 0. The
 * registration at the end ties each handler to its message.
 */
#include "app/manager/constants/fights.h"
#include "app/models/logic/constants.h"
#include "app/rules/protocol.h"
#include "message/ranking.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/friends.h"
#include "server/growth.h"
#include "server/guild.h"
#include "server/lineup.h"

namespace server {

namespace {

/// What players see of another one when they tap the name.
int queryPlayer(Player& player, const msg::QueryPlayerInfoReq& request, msg::QueryPlayerInfoRes& card)
{
    auto who = player.server.player(request.owner());
    if (!who)
        return proto::NOT_FOUND;
    auto& info = who->info();
    card.set_owner(info.id());
    card.set_district(info.district());
    card.set_district_name(info.server_name());
    card.set_guid(info.guid());
    fillPlayerInfo(card, info);
    card.set_vip(info.vip());
    card.set_guild(guildNameOf(*who));
    card.set_offline_time(awaySince(*who));
    // Seen from the player who asks, not from the one on the card.
    card.set_friend_status(relationOf(player, info.id()));
    auto& units = fightingLineup(*who, request.lineup_entry()).units();
    card.set_ability(powerOf(*who, units));
    for (int i = 0; i < units.size(); i++) {
        // 0 marks an empty place. A unit for which no hero is found is skipped as well, so the
        // card may show fewer heroes than the line-up has places.
        auto hero = units[i] ? who->hero(units[i]) : nullptr;
        if (!hero)
            continue;
        auto& shown = *card.mutable_lineups()->add_hero();
        shown.set_entry(hero->entry());
        shown.set_quality(hero->quality());
        shown.set_star(hero->star());
        shown.set_star_level(hero->star_level());
        shown.set_level(hero->level());
        shown.set_grade(hero->grade());
        shown.set_ability(hero->ability());
        // Places count from 0 here, but from 1 in the message. Units 7, 0, 9 give positions 1 and
        // 3, so the gap stays visible.
        shown.set_position(i + 1);
    }
    return 0;
}

/// All about the heroes of a line-up, for the player who looks at them one by one.
int queryHeroes(Player& player, const msg::QueryLineupInfoReq& request, msg::QueryLineupInfoRes& reply)
{
    auto who = player.server.player(request.owner());
    if (!who)
        return proto::NOT_FOUND;
    // Copies whole records, in the order of the line-up. Empty places are left out, and no
    // position tells where they were.
    for (int64_t entry : fightingLineup(*who, request.lineup_entry()).units())
        if (auto hero = entry ? who->hero(entry) : nullptr)
            *reply.add_lineups() = *hero;
    return 0;
}

// The hero needn't be in a line-up. An unknown player and a missing hero get the same answer.
int queryHero(Player& player, const msg::QueryHeroInfoReq& request, msg::QueryHeroInfoRes& reply)
{
    auto who = player.server.player(request.owner());
    auto hero = who ? who->hero(request.hero_entry()) : nullptr;
    if (!hero)
        return proto::NOT_FOUND;
    *reply.mutable_hero() = *hero;
    return 0;
}

/// A friendly fight: nobody steers, and nothing is won but the fight.
int duel(Player& player, const msg::PkReq& request, msg::PkRes& reply)
{
    auto other = player.server.player(idOf(request.defender()));
    // Comparing the objects keeps players from fighting themselves.
    if (!other || other.get() == &player)
        return proto::NOT_FOUND;
    auto results = computeWithReport(player.server,
                                     fightBetween(player, FIGHT_TYPE_PK, LINEUP_TYPE_MAIN, *other, LINEUP_TYPE_MAIN));
    if (results.empty()) // one of the two has no team that can fight
        return proto::NOT_YET;
    *reply.mutable_result() = results[0];
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::QueryPlayerInfoReq>(queryPlayer);
    on<msg::QueryLineupInfoReq>(queryHeroes);
    on<msg::QueryHeroInfoReq>(queryHero);
    on<msg::PkReq>(duel);
});

}

}
