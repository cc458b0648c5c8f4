#include "app/rules/tower.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/tasks.h"
#include "app/models/logic/constants.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/tower.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/buying.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/lineup.h"
#include "server/rankings.h"
#include "server/refusals.h"
#include "server/tasks.h"
#include "table/towers.pb.h"
#include "vz/Json.h"
#include "vz/ranges.h"

namespace server {

namespace {

/// The climb: its floor, drums and resets.
msg::TowerBaseInfo& ownState(Player& player)
{
    auto& info = *player.state.change<msg::TowerQueryRes>().mutable_info();
    if (!info.current_progress())
        info.set_current_progress(1);
    return info;
}

int query(Player& player, const msg::TowerQueryReq&, msg::TowerQueryRes& reply)
{
    *reply.mutable_info() = ownState(player);
    return 0;
}

// --- the fight

/// By how many percent the player's drums raise each attribute. Drums are bonuses that are bought for one floor.
std::map<int64_t, double> percentsOfDrums(const msg::TowerBaseInfo& info)
{
    // Which attribute a drum raises, by the kind in its row of the table.
    const std::map<int64_t, int64_t> ATTRIBUTES{
        {0, logic::UNIT_ATTR_ATTACK}, {3, logic::UNIT_ATTR_MAX_HP}, {6, logic::UNIT_ATTR_DEFENCE}};
    std::map<int64_t, double> percents;
    for (auto& drum : tables().getTowerBuffInfoByLevel(info.current_progress()))
        if (vz::contains(info.buff_choice(), drum.id()))
            for (auto [kind, percent] : tower::effectsOf(drum))
                if (auto found = ATTRIBUTES.find(kind); found != ATTRIBUTES.end())
                    percents[found->second] += percent;
    return percents;
}

/// Makes the player's heroes stronger for this fight, by the drums that the player has bought.
void applyDrums(msg::FightArg& fight, const msg::TowerBaseInfo& info)
{
    auto percents = percentsOfDrums(info);
    auto& team = *fight.mutable_attackers(0)->mutable_team_info();
    team.set_source(logic::TEAM_SOURCE_SPECIFY); // else the client would fetch the player's team, without the drums
    for (auto& unit : *team.mutable_units())
        for (auto& attribute : *unit.mutable_attrs())
            if (auto found = percents.find(attribute.type()); found != percents.end())
                attribute.set_value(attribute.value() * (1 + found->second / 100));
}

/// Players can save a line-up for the tower. Whoever hasn't done so fights with the main one.
int64_t lineupFor(Player& player)
{
    auto& heroes = savedLineup(player, LINEUP_TYPE_TOWER).units();
    bool isSaved = std::ranges::any_of(heroes, [](int64_t hero) { return hero != 0; });
    return isSaved ? LINEUP_TYPE_TOWER : LINEUP_TYPE_MAIN;
}

/// Begins a fight against all groups of monsters on the player's floor.
int challenge(Player& player, const msg::TowerFightChallengeReq& request, msg::TowerFightChallengeRes& reply)
{
    auto& info = ownState(player);
    auto floor = tables().getTowerProgressInfo(info.current_progress());
    if (!floor) // the player has won the highest one
        return proto::ALREADY_DONE;
    std::vector<int64_t> groups; // without the zeros in the table, which stand for no group
    std::ranges::copy_if(floor->npc_group(), std::back_inserter(groups), [](int64_t group) { return group > 0; });
    *reply.mutable_fight_arg() = fightAgainst(player, FIGHT_TYPE_TOWER, lineupFor(player), groups);
    applyDrums(*reply.mutable_fight_arg(), info);
    return begin(player, request, reply);
}

/// Moves to another floor. A fight that was begun on the old one doesn't count any more.
void moveTo(Player& player, int64_t floor)
{
    ownState(player).set_current_progress(floor);
    player.state.change<msg::TowerFightChallengeRes>().Clear();
}

/// Up one floor, after a fight or a sweep. The first time brings a prize of its own.
Prizes pass(Player& player, int64_t progress)
{
    auto& info = ownState(player);
    auto floor = tables().getTowerProgressInfo(progress);
    int64_t highestWon = info.can_clean_fight_progress();
    bool isFirst = progress > highestWon;
    info.set_can_clean_fight_progress(std::max(highestWon, progress));
    if (isFirst) // a reset before the win keeps the drums that are bought for it
        info.clear_buff_choice();
    moveTo(player, progress + 1);
    auto prizes =
        floor ? roll(player.server, isFirst ? floor->first_award() : floor->award_info(), player.level()) : Prizes();
    player.give(prizes);
    count(player, TASK_TOWER);
    return prizes;
}

int complete(Player& player, const msg::TowerFightCompleteReq& request, msg::TowerFightCompleteRes& reply)
{
    return finish<msg::TowerFightChallengeRes>(player, request.result(), reply, [&](bool isWon) {
        if (isWon)
            *reply.mutable_prizes() = pass(player, ownState(player).current_progress());
        return 0;
    });
}

/// After a reset, the player climbs again without fighting, up to the highest floor that was ever won. Each floor on
/// the way brings its prizes.
int sweep(Player& player, const msg::TowerFightCleanReq&, msg::TowerFightCleanRes& reply)
{
    auto& info = ownState(player);
    if (info.current_progress() > info.can_clean_fight_progress())
        return proto::ALREADY_DONE;
    while (info.current_progress() <= info.can_clean_fight_progress()) // `pass` moves the player up a floor
        reply.mutable_prizes()->MergeFrom(pass(player, info.current_progress()));
    *reply.mutable_info() = info;
    return 0;
}

// --- resets and drums

int reset(Player& player, const msg::TowerRefreshReq&, msg::TowerRefreshRes& reply)
{
    auto& info = ownState(player);
    if (tower::resetsLeft(info) <= 0)
        return proto::LIMIT_REACHED;
    if (info.current_progress() == tower::floorAfterReset(info))
        return ALREADY_THERE;
    info.set_refresh_cnt(info.refresh_cnt() + 1);
    moveTo(player, tower::floorAfterReset(info));
    *reply.mutable_info() = info;
    return 0;
}

int buyResets(Player& player, const msg::TowerBuyTimesReq& request, msg::TowerBuyTimesRes& reply)
{
    auto& info = ownState(player);
    if (int error = buyTimes(player, TOWER_RESETS, info.buy_refresh_cnt(), request.amount()))
        return error;
    info.set_buy_refresh_cnt(info.buy_refresh_cnt() + request.amount());
    *reply.mutable_info() = info;
    return 0;
}

/// Buys a drum: a bonus for the player's heroes, on this floor only. Each drum of a floor can be bought once.
int beatDrum(Player& player, const msg::TowerBuyBuffsReq& request, msg::TowerBuyBuffsRes& reply)
{
    auto& info = ownState(player);
    auto drums = tables().getTowerBuffInfoByLevel(info.current_progress());
    auto drum = std::ranges::find_if(drums, [&](auto& row) { return row.id() == request.id(); });
    if (drum == drums.end())
        return proto::NOT_FOUND;
    if (vz::contains(info.buff_choice(), request.id()))
        return proto::ALREADY_DONE;
    auto [item, amount] = tower::priceOf(*drum);
    if (!item) // the drum's row has no price
        return proto::NOT_HERE;
    if (!player.pay({{item, amount}}))
        return proto::NOT_ENOUGH;
    info.add_buff_choice(request.id());
    *reply.mutable_info() = info;
    return 0;
}

/// The highest floor that was won. That of a bot follows from its level.
const Measure floors("tower", [](Player& who, int64_t) {
    constexpr int64_t FIRST = 30, FOR_EACH_LEVEL = 4;
    return isBot(who) ? (who.level() - FIRST) * FOR_EACH_LEVEL
                      : who.state.get<msg::TowerQueryRes>().info().can_clean_fight_progress();
});

int queryRanking(Player& player, const msg::TowerLadderReq&, msg::TowerLadderRes& reply)
{
    auto columns = [](const Place& place) {
        int64_t floor = place.value;
        return items(floor, place.who->info().level(), place.who->info().ability());
    };
    // In the player's own row the level is missing, because the client knows it.
    auto ownColumns = [](const Place& place) {
        int64_t floor = place.value;
        return items(floor, place.who->info().ability());
    };
    fill(*reply.mutable_ladder(), player, floors, columns, ownColumns);
    return 0;
}

void beginDay(Player& player)
{
    ownState(player).set_refresh_cnt(0);
    ownState(player).set_buy_refresh_cnt(0);
}

/// The red dot is on when the player can sweep floors that were won before: at once, or after one of the resets that
/// are left today.
void updateRedDots(Player& player)
{
    auto& info = player.state.get<msg::TowerQueryRes>().info();
    int64_t highestWon = info.can_clean_fight_progress(); // 0 if none
    bool canSweepNow = info.current_progress() <= highestWon;
    bool canReset = tower::resetsLeft(info) > 0;
    setRedDot(player.state, proto::RED_TOWER, highestWon > 0 && (canSweepNow || canReset));
}

Feature feature(FUNCTION_TOWER, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::TowerQueryReq>(query);
    on<msg::TowerFightChallengeReq>(challenge);
    on<msg::TowerFightCompleteReq>(complete);
    on<msg::TowerFightCleanReq>(sweep);
    on<msg::TowerRefreshReq>(reset);
    on<msg::TowerBuyTimesReq>(buyResets);
    on<msg::TowerBuyBuffsReq>(beatDrum);
    on<msg::TowerLadderReq>(queryRanking);
});

}

}
