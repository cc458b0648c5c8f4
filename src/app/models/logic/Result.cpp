#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"

/// The result of a wave.
namespace logic {

/// What the unit takes into the next wave.
static FightUnitDelta endState(const Unit& unit)
{
    FightUnitDelta delta{.pos = unit.place, .refer = static_cast<double>(unit.refer), .deltas = {}};
    for (int attribute : {UNIT_ATTR_MAX_HP, UNIT_ATTR_HP, UNIT_ATTR_MAX_ANGER, UNIT_ATTR_ANGER})
        delta.deltas.push_back({.attr = attribute, .scale = 0, .value = roundHalf(unit.Get(attribute))});
    return delta;
}

/// What the unit did. The messages for results hold the damage and healing of units with their decimals, and all other
/// amounts as whole numbers.
static FightUnitStat statOf(const Unit& unit)
{
    const Stats& stats = unit.stats;
    return {.pos = unit.place,
            .refer = static_cast<double>(unit.refer),
            .damage = stats.damage,
            .heal = stats.heal,
            .hp = roundHalf(unit.Get(UNIT_ATTR_HP)),
            .max_hp = roundHalf(unit.Get(UNIT_ATTR_MAX_HP)),
            .anger = roundHalf(unit.Get(UNIT_ATTR_ANGER)),
            .max_anger = roundHalf(unit.Get(UNIT_ATTR_MAX_ANGER)),
            .super_damage = roundHalf(stats.super_damage),
            .skill_damage = roundHalf(stats.skill_damage),
            .aux_damage = roundHalf(stats.aux_damage),
            .kill = stats.kill,
            .injure = roundHalf(stats.injure),
            .ability = unit.ability,
            .died_order = unit.died_order};
}

bool Battle::attackerWins()
{
    const Team &attacker = *teams[0], &defender = *teams[1];
    if (surrender_team)
        return surrender_team == &defender;
    const bool haveBothFallen = attacker.IsCleared() && defender.IsCleared();
    if (haveBothFallen) {
        if (option.flag != FIGHT_FLAG_MORE_DAMAGE_WIN)
            return option.flag == FIGHT_FLAG_ATTACKER_WIN_WHEN_ALL_DIED;
        const auto merit = [](const Team& team) {
            return std::tuple(team.CalcTotalDamage(), team.CalcTotalAbility(), team.level);
        };
        return merit(attacker) != merit(defender) ? merit(attacker) > merit(defender) : attackerWinsToss();
    }

    if (attacker.IsCleared() || defender.IsCleared())
        return defender.IsCleared();

    // The time has run out. Against the game's own teams that is a defeat.
    if (fight_env != FIGHT_ENV_PVP && fight_env != FIGHT_ENV_RT)
        return false;
    const auto [percent, hp] = attacker.CalcHPPercent();
    const auto [otherPercent, otherHp] = defender.CalcHPPercent();
    if (percent != otherPercent)
        return percent > otherPercent;
    return hp != otherHp ? hp > otherHp : attackerWinsToss();
}

/// The statistics of a side, and the state with which it begins the next wave.
FightResult::Side Battle::resultOf(const Team& team) const
{
    FightResult::Side side;
    for (const Unit* unit : team.units) {
        if (unit) {
            side.deltas.push_back(endState(*unit));
            side.stats.push_back(statOf(*unit));
        }
    }
    constexpr int TEAM = 0; // the place under which the next wave finds the team's energy
    side.deltas.push_back({.pos = TEAM,
                           .refer = static_cast<double>(team.side),
                           .deltas = {{.attr = UNIT_ATTR_ANGER, .scale = 0, .value = team.energy}}});
    const Unit& leader = *team.leader; // casts the team's own spells, so what they do is counted for him
    side.team_stats.damage = roundHalf(leader.stats.damage);
    side.team_stats.heal = roundHalf(leader.stats.heal);
    side.team_stats.hp = side.team_stats.max_hp = 1; // as every leader has
    side.team_stats.kill = leader.stats.kill;
    side.team_stats.ability = leader.ability;
    side.district = team.district;
    side.refer = team.refer;
    side.energy = team.energy;
    return side;
}

/// Whoever reads the statistics, such as the screen of the result, takes units without hp for fallen. What the units
/// take into the next wave is in `deltas`, and stays.
static void showAsFallen(FightResult::Side& side)
{
    for (FightUnitStat& stat : side.stats)
        stat.hp = stat.anger = 0;
}

void Battle::GenerateResult()
{
    const bool isWin = attackerWins();
    result.surrender = surrender_team;
    result.attacker = resultOf(*teams[0]);
    result.defender = resultOf(*teams[1]);

    int dead = 0;
    result.except_units = option.except_units;
    for (const FightUnitStat& stat : result.attacker.stats) {
        if (stat.hp == 0) {
            ++dead;
            result.except_units.push_back(stat.pos); // its place stays empty in the next wave
        }
    }
    result.result = isWin ? FIGHT_WIN : FIGHT_FAIL;
    result.star = isWin ? std::max(1, option.max_star - dead) : 0; // each fallen hero costs a star, but never the last
    result.commands = commands;

    if (option.flag == FIGHT_FLAG_MORE_DAMAGE_WIN)
        showAsFallen(isWin ? result.defender : result.attacker); // the side that has lost
    if (option.force) { // the attacker wins with all stars, however this wave and those before it went
        constexpr int ALL_STARS = 3;
        result.result = FIGHT_WIN;
        result.star = ALL_STARS;
    }
    result.revision = numberText(env.res.revision);
    result.tick = ticks;
    result.upload = round.hasDumpedInput; // asks the client to upload the fight, since it had an invalid command
}

void Battle::GenerateSkipResult()
{
    // The player has skipped the rest of the wave. In a replay, his team plays automatically from the next tick on.
    commands.push_back(RoundController::modeCommand(ticks + 1, *teams[0], MODE_GLOBAL_AUTO));
    result.result = FIGHT_SKIP;
    result.star = 0;
    result.commands = commands;
    result.revision = numberText(env.res.revision);
}

}
