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

/// What the team has found by now. It is drawn again each time, with random numbers that follow from the run's seed, so
/// it is always the same.
Prizes findsOf(Player& player, const Site& site, const Run& run)
{
    Prizes all;
    auto& server = player.server;
    int64_t until = std::min(server.now(), endOf(site, run));
    int64_t times = std::min((until - run.began()) / std::max<int64_t>(1, site.random_time()), site.max_times());
    server.runAsOf(server.now(), run.seed(), [&] {
        for (int64_t i = 0; i < times; i++)
            for (auto& prize : roll(server, site.random_drop(), run.level()))
                addPrize(all, prize);
    });
    return all;
}

/// What each expedition to a site brings, more for better heroes and VIP levels. A hero who was reset or transformed
/// on the way counts as he left.
Prizes basePrizes(Player& player, const Site& site, const Run& run)
{
    std::vector<int64_t> grades;
    for (int i = 0; i < run.heroes_size(); i++) {
        auto hero = player.hero(run.heroes(i));
        int64_t now = hero ? hero->grade() : 0;
        bool knowsGrades = i < run.grades_size(); // runs from older worlds don't
        grades.push_back(knowsGrades ? std::max(now, run.grades(i)) : now);
    }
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

/// Ends expeditions to sites that no longer exist.
void endObsoleteExpeditions(Player& player)
{
    auto isGone = [](auto& run) { return !siteOf(run.first); };
    // This is called after every change, so it only reads as long as nothing has to go.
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
    setRedDot(player.state, proto::RED_POINT_CHANGED, proto::RED_RUIN_EXPLORERS, isBack);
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
