#include "server/bouts.h"
#include "app/manager/constants/fights.h"
#include "app/models/logic/constants.h"
#include "server/Server.h"
#include "server/fights.h"

namespace server {

/// Prepares a contender for the next bout: fallen heroes leave the team, the others keep the health that they have
/// left.
static void carryOverHealth(Contender& contender, const google::protobuf::RepeatedPtrField<msg::FightUnitStat>& stats,
                            const google::protobuf::RepeatedPtrField<msg::FightUnitDelta>& deltas)
{
    int64_t hp = 0, maxHp = 0;
    for (auto& stat : stats) {
        hp += stat.hp();
        maxHp += stat.max_hp();
    }
    contender.hp = hp;
    contender.maxHp = std::max(contender.maxHp, maxHp); // that of the whole team: later bouts lack the fallen heroes
    *contender.team.mutable_deltas() = deltas;
    auto& units = *contender.team.mutable_team_info()->mutable_units();
    auto hasFallen = [&](const msg::FightUnitArg& unit) {
        auto stat = std::ranges::find(stats, unit.position(), &msg::FightUnitStat::pos);
        return stat == stats.end() || stat->hp() <= 0;
    };
    units.erase(std::remove_if(units.begin(), units.end(), hasFallen), units.end());
}

Contender contenderOf(const std::shared_ptr<Player>& player)
{
    Contender contender{.player = player};
    auto& info = *contender.team.mutable_team_info();
    info = teamOf(*player, LINEUP_TYPE_MAIN);
    info.set_source(logic::TEAM_SOURCE_SPECIFY); // this team, whatever the player changes meanwhile
    return contender;
}

int64_t strengthOf(const Contender& contender)
{
    int64_t strength = 0;
    for (auto& unit : contender.team.team_info().units())
        strength += unit.ability();
    return strength;
}

/// A team's health is counted by its bouts. Before the first one, `hp` is 1.
static bool hasFallen(const Contender& contender)
{
    return contender.hp <= 0;
}

bool fightBout(Contender& attacker, Contender& defender, int64_t fightType)
{
    bool isDecided = hasFallen(attacker) || hasFallen(defender); // the last bout's winner may have fallen in it, too
    if (isDecided)
        return !hasFallen(attacker);
    auto fight =
        fightBetween(fightType, attacker.team.team_info(), defender.team.team_info(), attacker.player->server.random);
    // `fightBetween` lets all heroes begin with full health. These teams have the health that is left.
    *fight.mutable_attackers(0) = attacker.team;
    *fight.mutable_defenders(0) = defender.team;
    auto results = computeFight(fight);
    if (results.empty()) // somebody has no team at all
        return strengthOf(attacker) >= strengthOf(defender);
    carryOverHealth(attacker, results[0].attacker_stats(), results[0].attacker_deltas());
    carryOverHealth(defender, results[0].defender_stats(), results[0].defender_deltas());
    return results[0].result() == FIGHT_WIN;
}

}
