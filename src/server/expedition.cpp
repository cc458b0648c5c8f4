#include "app/rules/expedition.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/expedition.pb.h"
#include "save/expedition.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/keepNewest.h"
#include "server/timeFields.h"
#include "table/towers.pb.h"
#include "vz/ranges.h"
#include <set>

namespace server {

namespace {

using Site = table::RuinExplorersName;
using Run = save::Expeditions::Run;

auto& ownRuns(Player& player)
{
    return *player.state.change<save::Expeditions>().mutable_runs();
}

const Site* siteOf(int64_t id)
{
    return tables().row<Site>(id);
}

int64_t endOf(const Site& site, const Run& run)
{
    return run.began() + site.finish_time();
}

void addPrize(Prizes& all, const msg::ClientPrizeEntry& prize)
{
    auto same = std::ranges::find_if(
        all, [&](auto& one) { return one.refer() == prize.refer() && one.category() == prize.category(); });
    if (same == all.end())
        *all.Add() = prize;
    else
        same->set_amount(same->amount() + prize.amount());
}

/// How often the team has found something by now: once in every `random_time` seconds, up to a maximum.
int64_t countFinds(const Site& site, const Run& run, int64_t now)
{
    int64_t seconds = std::min(now, endOf(site, run)) - run.began();
    return std::min(seconds / std::max<int64_t>(1, site.random_time()), site.max_times());
}

/// What the team has found by now. The finds aren't saved: each call draws the same ones again from the run's seed.
Prizes findsOf(Player& player, const Site& site, const Run& run)
{
    Prizes all;
    auto& server = player.server;
    int64_t now = server.now(), times = countFinds(site, run, now);
    server.runAsOf(now, run.seed(), [&] { // the clock stays as it is, only the random numbers are the run's own
        for (int64_t i = 0; i < times; i++)
            for (auto& prize : roll(server, site.random_drop(), run.level()))
                addPrize(all, prize);
    });
    return all;
}

/// The present grade of a hero on the way, or that at the start if it was higher: a hero may have been reset meanwhile.
int64_t gradeOf(Player& player, const Run& run, int place)
{
    auto hero = player.hero(run.heroes(place));
    int64_t now = hero ? hero->grade() : 0;
    bool knowsStart = place < run.grades_size(); // runs from older worlds don't
    return knowsStart ? std::max(now, run.grades(place)) : now;
}

/// What each expedition to a site brings, more for better heroes and VIP levels.
Prizes basePrizes(Player& player, const Site& site, const Run& run)
{
    std::vector<int64_t> grades;
    for (int i = 0; i < run.heroes_size(); i++)
        grades.push_back(gradeOf(player, run, i));
    ExpeditionBonus bonus(grades, player.info().vip());
    auto prizes = roll(player.server, site.base_drop(), run.level());
    for (auto& prize : prizes)
        prize.set_amount(bonus.amountOf(prize.refer(), prize.amount()));
    return prizes;
}

int query(Player& player, const msg::RuinExplorersQueryReq&, msg::RuinExplorersQueryRes& reply)
{
    for (auto& site : tables().getTable<Site>()) {
        auto& info = *reply.add_info();
        info.set_scence_id(site.id());
        if (auto run = ownRuns(player).find(site.id()); run != ownRuns(player).end()) {
            info.set_time(endOf(site, run->second));
            *info.mutable_heroes() = run->second.heroes();
        }
    }
    return 0;
}

int querySite(Player& player, const msg::RuinExplorersJoinInfoReq& request, msg::RuinExplorersJoinInfoRes& reply)
{
    auto site = siteOf(request.scence_id());
    if (!site)
        return proto::NOT_FOUND;
    if (auto run = ownRuns(player).find(site->id()); run != ownRuns(player).end()) {
        reply.set_end_time(endOf(*site, run->second));
        *reply.mutable_random_prizes() = findsOf(player, *site, run->second);
    }
    return 0;
}

bool isAway(Player& player, int64_t hero)
{
    return std::ranges::any_of(ownRuns(player), [hero](auto& run) { return vz::contains(run.second.heroes(), hero); });
}

int start(Player& player, const msg::RuinExplorersPlayReq& request, msg::RuinExplorersPlayRes& reply)
{
    auto site = siteOf(request.scence_id());
    auto& heroes = request.hero_list();
    if (!site || heroes.empty() || heroes.size() > site->hero_num())
        return proto::NOT_FOUND;
    if (player.level() < site->level() || ownRuns(player).contains(site->id()))
        return proto::NOT_YET;
    auto canGo = [&](int64_t hero) { return player.hero(hero) && !isAway(player, hero); };
    bool areDifferent = std::set(heroes.begin(), heroes.end()).size() == static_cast<size_t>(heroes.size());
    if (!areDifferent || !std::ranges::all_of(heroes, canGo))
        return proto::NOT_FOUND;
    auto& run = ownRuns(player)[site->id()];
    run.set_began(player.server.now());
    *run.mutable_heroes() = heroes;
    for (int64_t hero : heroes)
        run.add_grades(player.hero(hero)->grade());
    run.set_seed(static_cast<uint64_t>(player.server.random.between(1, 1 << 30))); // of what the team finds
    run.set_level(player.level());
    reply.set_scence_id(site->id());
    reply.set_end_time(endOf(*site, run));
    return 0;
}

int collect(Player& player, const msg::RuinExplorersReceiveReq& request, msg::RuinExplorersReceiveRes& reply)
{
    auto site = siteOf(request.scence_id());
    auto run = site ? ownRuns(player).find(site->id()) : ownRuns(player).end();
    if (run == ownRuns(player).end())
        return proto::NOT_FOUND;
    if (player.server.now() < endOf(*site, run->second))
        return proto::NOT_YET;
    auto prizes = basePrizes(player, *site, run->second);
    prizes.MergeFrom(findsOf(player, *site, run->second));
    player.give(prizes);
    *reply.mutable_prizes() = prizes;
    ownRuns(player).erase(site->id());
    return 0;
}

void endObsoleteExpeditions(Player& player)
{
    auto isGone = [](auto& run) { return !siteOf(run.first); };
    // Calling `ownRuns` counts as a change, and this runs after every request: so it first only looks.
    if (std::ranges::any_of(player.state.get<save::Expeditions>().runs(), isGone))
        eraseIf(ownRuns(player), isGone);
}

/// The red dot is on when an expedition has come back.
void updateRedDots(Player& player)
{
    bool isBack = std::ranges::any_of(player.state.get<save::Expeditions>().runs(), [&](auto& run) {
        auto site = siteOf(run.first);
        return site && endOf(*site, run.second) <= player.server.now();
    });
    setRedDot(player.state, proto::RED_RUIN_EXPLORERS, isBack);
}

Feature feature(FUNCTION_BOT, [] {
    registerTimeFields<save::Expeditions>({"runs.value.began"});
    on<msg::RuinExplorersQueryReq>(query);
    on<msg::RuinExplorersJoinInfoReq>(querySite);
    on<msg::RuinExplorersPlayReq>(start);
    on<msg::RuinExplorersReceiveReq>(collect);
    at(Moment::Changed, endObsoleteExpeditions);
    at(Moment::Settled, updateRedDots);
});

}

}
