/*
 * Lets a player climb numbered floors by fighting, and repeat the floors already won for more
 * prizes. The stored query reply doubles as the player's state: highest floor won, whether a box
 * waits there, and the day's sweeps used and bought. A fight begins against the floor above the
 * stored one, and only a win reported at its end moves that floor up. If the new floor has a box,
 * it must be opened before the next fight can begin. Sweeps and rankings read the same floor
 * number.
 */
#include "app/rules/temple.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/rules/DailyPurchase.h"
#include "message/dev.pb.h"
#include "message/temple.pb.h"
#include "server/buying.h"
#include "server/developer.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/rankings.h"
#include "table/temple.pb.h"

namespace server {

namespace {

// The temple: a giant whose open hands are the floors. Only the developers' tools still lead there.

auto& ownState(Player& player)
{
    return player.state.change<msg::TempleQueryRes>();
}

// The privilege's allowance plus bought sweeps, minus those done: with 2, 1 and 2 there is 1 left.
// It stops at 0 even if the allowance shrinks after sweeps were used, and `sweep` relies on that
// by testing for exactly 0.
int64_t sweepsLeft(Player& player)
{
    auto& own = ownState(player);
    return std::max<int64_t>(0, player.privilege(TEMPLE_SWEEPS.privilege) + own.buy_clean_times() - own.clean_cnt());
}

int query(Player& player, const msg::TempleQueryReq&, msg::TempleQueryRes& reply)
{
    // The reply is a copy, so the two values worked out below don't end up in the stored state.
    reply = ownState(player);
    reply.set_rest_clean_times(sweepsLeft(player));
    reply.set_next_cost(TEMPLE_SWEEPS.cost(reply.buy_clean_times(), 1));
    return 0;
}

// --- the fight

int challenge(Player& player, const msg::TempleChallengeReq& request, msg::TempleChallengeRes& reply)
{
    int64_t floor = ownState(player).floor() + 1;
    auto row = temple::floorRow(floor);
    if (!row)
        return proto::ALREADY_DONE;
    if (ownState(player).is_in_box()) // the last guard's box has to be opened first
        return proto::NOT_YET;
    reply.set_floor(floor);
    *reply.mutable_fight_arg() = fightAgainst(player, temple::FIGHT, LINEUP_TYPE_MAIN, {row->group()});
    return begin(player, request, reply);
}

// The floor comes from the state, not from the request: with floor 4 stored, a win gives row 5 and
// stores 5. After a loss the state stays as it was, and the reply repeats it.
int complete(Player& player, const msg::TempleFightEndReq& request, msg::TempleFightEndRes& reply)
{
    return finish<msg::TempleChallengeRes>(player, request.result(), reply, [&](bool isWon) {
        auto& own = ownState(player);
        auto row = temple::floorRow(own.floor() + 1);
        if (isWon && row) {
            own.set_floor(row->floor());
            own.set_is_in_box(temple::hasBox(row->floor()));
            *reply.mutable_prizes() = roll(player.server, row->drops(), player.level());
            if (!own.is_in_box()) // else the box holds what is given once
                reply.mutable_prizes()->MergeFrom(roll(player.server, row->first_drops(), player.level()));
            player.give(reply.prizes());
        }
        reply.set_floor(own.floor());
        reply.set_is_in_box(own.is_in_box());
        return 0;
    });
}

int openBox(Player& player, const msg::TempleBoxReq&, msg::TempleBoxRes& reply)
{
    // `challenge` refuses while the box is closed, so the stored floor is still the one whose
    // first drops were held back.
    auto row = temple::floorRow(ownState(player).floor());
    if (!row || !ownState(player).is_in_box())
        return proto::NOT_FOUND;
    ownState(player).set_is_in_box(false);
    *reply.mutable_prize() = roll(player.server, row->first_drops(), player.level());
    player.give(reply.prize());
    return 0;
}

// --- quick passes

/// Sweeps all floors that were won. Every sweep costs diamonds, also one that was bought: buying only raises how many
/// the player may do that day.
int sweep(Player& player, const msg::TempleCleanReq&, msg::TempleCleanRes& reply)
{
    auto& own = ownState(player);
    if (own.floor() == 0)
        return proto::NOT_YET;
    if (sweepsLeft(player) == 0)
        return proto::LIMIT_REACHED;
    // Priced by the sweeps done before this one, so the day's first is priced at count 0. A
    // refused payment leaves the counter alone and gives nothing.
    if (!player.pay({{ITEM_DIAMOND_ENTRY, TEMPLE_SWEEPS.cost(own.clean_cnt(), 1)}}))
        return proto::NOT_ENOUGH;
    own.set_clean_cnt(own.clean_cnt() + 1);
    // The row is used without a null check, so the loop must not pass `top()`. First drops aren't
    // rolled again here, and an unopened box stays closed.
    for (int64_t floor = 1; floor <= std::min(own.floor(), temple::top()); floor++) {
        auto& prizes = *reply.add_prize()->mutable_prize();
        prizes = roll(player.server, temple::floorRow(floor)->drops(), player.level());
        player.give(prizes);
    }
    reply.set_rest_clean_times(sweepsLeft(player));
    return 0;
}

int buySweep(Player& player, const msg::TempleBuyCleanReq&, msg::TempleBuyCleanRes& reply)
{
    auto& own = ownState(player);
    if (int error = buyTimes(player, TEMPLE_SWEEPS, own.buy_clean_times(), 1))
        return error;
    own.set_buy_clean_times(own.buy_clean_times() + 1);
    reply.set_buy_clean_times(own.buy_clean_times());
    // Read after the count went up, so this is the price of the purchase after this one.
    reply.set_next_cost(TEMPLE_SWEEPS.cost(own.buy_clean_times(), 1));
    reply.set_rest_clean_times(sweepsLeft(player));
    return 0;
}

// --- others

/// A bot's floor is its level.
const Measure floors("temple", [](Player& who, int64_t) {
    return isBot(who) ? who.level() : who.state.get<msg::TempleQueryRes>().floor();
});

/// The best of those who have won the floor that is next for this player.
int queryRecords(Player& player, const msg::TempleRecordReq&, msg::TempleRecordRes& reply)
{
    constexpr size_t SHOWN = 5;
    // A player with floor 7 sees those who have won 8 or more, and so is never in their own list.
    int64_t leastFloor = ownState(player).floor() + 1; // whoever hasn't come that far isn't listed
    for (auto& place : best(player.server, {floors, Ranking::PRESENT, leastFloor}, SHOWN)) {
        auto& info = place.who->info();
        auto& record = *reply.add_records();
        fillPlayerInfo(record, info);
        record.set_ability(info.ability());
    }
    return 0;
}

// Runs for every player, unlike the handlers registered with `forDevelopment`, so it checks the
// option itself. Floor and box last beyond the day.
void beginDay(Player& player)
{
    if (!player.server.options().isDevelopment)
        return;
    ownState(player).clear_clean_cnt();
    ownState(player).clear_buy_clean_times();
}

void changeFloor(Player& player, const msg::DevChangeTempleReq& request)
{
    ownState(player).set_floor(std::clamp<int64_t>(request.floor(), 0, temple::top()));
    // A box left from the old floor would otherwise give the first drops of the new one.
    ownState(player).set_is_in_box(false);
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    command<msg::DevChangeTempleReq, msg::DevChangeTempleRes>(changeFloor);
    forDevelopment(query);
    forDevelopment(challenge);
    forDevelopment(complete);
    forDevelopment(openBox);
    forDevelopment(sweep);
    forDevelopment(buySweep);
    forDevelopment(queryRecords);
});

}

}
