#include "server/team_fights.h"
#include "app/manager/constants/fights.h"
#include "app/models/logic/constants.h"
#include "app/rules/teams.h"
#include "server/Server.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "table/stages.pb.h"
#include <fmt/format.h>

namespace server {

namespace {

using Stats = google::protobuf::RepeatedPtrField<msg::FightUnitStat>;
using Deltas = google::protobuf::RepeatedPtrField<msg::FightUnitDelta>;

/// One side, a player's heroes or a group of monsters, from one fight to the next.
struct Side
{
    Deltas left = {};                          // what earlier fights have left of everybody
    std::map<int64_t, int64_t> maxHealth = {}; // health by place
    int64_t freeAt = 0;                        // ticks from the beginning of the turn
    bool isDown = false;
    int64_t fights = 0; // in this turn
};

/// Notes the health that a fight has left, for the next one.
void saveHealth(Side& side, const Deltas& deltas, const Stats& stats)
{
    for (auto& delta : deltas) {
        auto known = std::ranges::find(side.left, delta.pos(), &msg::FightUnitDelta::pos);
        (known == side.left.end() ? *side.left.Add() : *known) = delta;
    }
    for (auto& unit : stats)
        side.maxHealth[unit.pos()] = unit.max_hp();
}

/// The health of everybody, also of those who fell in earlier fights.
msg::UnitHpList healthOf(const Side& side, const Stats& stats)
{
    msg::UnitHpList all;
    for (auto [place, maxHealth] : side.maxHealth) {
        auto unit = std::ranges::find(stats, place, &msg::FightUnitStat::pos);
        auto& health = *all.add_deltas();
        health.set_pos(place);
        health.set_max_hp(maxHealth);
        health.set_hp(unit == stats.end() ? 0 : unit->hp());
    }
    return all;
}

/// The places of all who fell, in that order: "7,2". The defenders' places are numbered on from the attackers' last
/// one.
std::string deathOrder(const msg::FightResult& result)
{
    std::vector<std::pair<int64_t, int64_t>> order;
    auto add = [&](const Stats& stats, int64_t from) {
        for (auto& unit : stats)
            if (unit.died_order() > 0)
                order.emplace_back(unit.died_order(), unit.pos() + from);
    };
    add(result.attacker_stats(), 0);
    add(result.defender_stats(), logic::TEAM_MAX_UNIT_SIZE);
    std::ranges::stable_sort(order, {}, &std::pair<int64_t, int64_t>::first);
    std::string places;
    for (auto [when, place] : order)
        places += (places.empty() ? "" : ",") + std::to_string(place);
    return places;
}

/// Players fight a team stage in turns. In each turn monsters come along the roads, and all must fall.
class StageFight
{
public:
    StageFight(const table::TeamstageInfo& stage, const std::vector<TeamLane>& lanes) : stage_(stage), lanes_(lanes)
    {
        players_.resize(lanes.size());
        for (size_t lane = 0; lane < lanes.size(); lane++)
            players_[lane].isDown = !lanes[lane].player;
    }

    /// False when the engine refuses one of the fights.
    bool run()
    {
        for (turn_ = 1; turn_ <= TEAM_TURNS; turn_++) {
            beginTurn();
            while (auto next = nextFight())
                if (!fight(next->player, next->monsters))
                    return false;
            if (!std::ranges::all_of(monsters_, &Side::isDown))
                return true; // nobody is left to go on
        }
        result.set_win(true);
        return true;
    }

    msg::TeamFightResult result;

private:
    /// The place of a road's monsters among the stage's groups.
    int groupAt(size_t lane) const { return (turn_ - 1) * TEAM_SEATS + static_cast<int>(lane); }

    void beginTurn()
    {
        monsters_.assign(TEAM_SEATS, {});
        for (size_t lane = 0; lane < monsters_.size(); lane++)
            monsters_[lane].isDown = groupAt(lane) >= stage_.group_size() || !stage_.group(groupAt(lane));
        for (auto& player : players_)
            player.freeAt = player.fights = 0;
    }

    struct Pair
    {
        size_t player, monsters; // their lanes
    };
    /// The player who is free first goes to the monsters on their own road, then helps the others.
    std::optional<Pair> nextFight() const
    {
        std::optional<Pair> next;
        std::tuple<int64_t, bool, size_t, size_t> best; // when it can begin, whether it is on another road, the lanes
        for (size_t p = 0; p < players_.size(); p++)
            for (size_t m = 0; m < monsters_.size(); m++) {
                if (players_[p].isDown || monsters_[m].isDown)
                    continue;
                std::tuple order(std::max(players_[p].freeAt, monsters_[m].freeAt), p != m, p, m);
                if (next && best <= order)
                    continue;
                next = {p, m};
                best = order;
            }
        return next;
    }

    /// Adds the player's latest fight to the result, for the client to show.
    void report(size_t playerLane, size_t monsterLane, const msg::FightResult& end)
    {
        auto& told = *result.add_fight_result();
        told.set_turn(turn_);
        told.set_player_idx(static_cast<int64_t>(playerLane));
        told.set_idx(players_[playerLane].fights);
        told.set_npc_idx(groupAt(monsterLane));
        told.set_win(end.result() == FIGHT_WIN);
        told.set_ticks(end.tick());
        told.set_dead_order(deathOrder(end));
        *told.mutable_player_delta() = healthOf(players_[playerLane], end.attacker_stats());
        *told.mutable_npc_delta() = healthOf(monsters_[monsterLane], end.defender_stats());
        told.set_report_id(end.reporter_id());
    }

    /// One player against the monsters on one road. False when the engine refuses the fight.
    bool fight(size_t playerLane, size_t monsterLane)
    {
        auto& player = players_[playerLane];
        auto& monsters = monsters_[monsterLane];
        auto arg = autoFight(*lanes_[playerLane].player, FIGHT_TYPE_TEAM, {stage_.group(groupAt(monsterLane))});
        *arg.mutable_attackers(0)->mutable_deltas() = player.left;
        *arg.mutable_defenders(0)->mutable_deltas() = monsters.left;
        auto results = computeWithReport(lanes_[playerLane].player->server, arg);
        if (results.empty())
            return false;
        auto& end = results[0];
        bool isWon = end.result() == FIGHT_WIN;
        auto stands = [](const msg::FightUnitStat& unit) { return unit.hp() > 0; };
        saveHealth(player, end.attacker_deltas(), end.attacker_stats());
        saveHealth(monsters, end.defender_deltas(), end.defender_stats());
        player.freeAt = monsters.freeAt = std::max(player.freeAt, monsters.freeAt) + end.tick();
        player.isDown = !isWon; // also when the time was up, so that each fight takes out one side at least
        bool fellTogether = !isWon && std::ranges::none_of(end.defender_stats(), stands);
        monsters.isDown = isWon || fellTogether;
        player.fights++;
        report(playerLane, monsterLane, end);
        return true;
    }

    const table::TeamstageInfo& stage_;
    const std::vector<TeamLane>& lanes_;
    std::vector<Side> players_, monsters_;
    int turn_ = 0;
};

}

std::optional<msg::TeamFightResult> fightStage(const table::TeamstageInfo& stage, const std::vector<TeamLane>& lanes)
{
    StageFight fight(stage, lanes);
    if (!fight.run())
        return {};
    for (size_t lane = 0; lane < lanes.size(); lane++) {
        auto& [player, copyNumber] = lanes[lane];
        if (!player)
            continue;
        auto& info = player->info();
        auto& told = *fight.result.add_players();
        told.set_player_guid(info.guid());
        fillPlayerInfo(told, info);
        told.set_player_idx(static_cast<int64_t>(lane));
        told.set_model(figureOf(*player));
        told.set_ghost_idx(copyNumber); // 0 for the player himself
        *told.mutable_lineups() = info.units();
        told.set_ability(info.ability());
    }
    return std::move(fight.result);
}

}
