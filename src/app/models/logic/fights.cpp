/*
 * Builds fight inputs from plain data: a replay repeats the stored fight's first option once per
 * result, while a new fight gets two npc teams of equal level and a single option.
 */
#include "app/models/logic/fights.h"
#include "app/models/logic/constants.h"

namespace logic {

bool getReporterArg(FightArg& fight, const std::vector<FightResult>& results)
{
    if (fight.options.empty())
        return false;
    std::vector<Option> waves;
    for (const FightResult& result : results) {
        // Only the first option serves as the pattern; the others are dropped when the waves
        // replace the list.
        Option& wave = waves.emplace_back(fight.options[0]);
        wave.reporter_mode = true;
        // The wave is already in the list, so rounds count from 1.
        wave.round = static_cast<int>(waves.size());
        wave.commands = result.commands;
    }
    // Without results this leaves no options, and the answer is still true.
    fight.options = std::move(waves);
    return true;
}

FightArg GenerateFightGeneralArg(const std::vector<int64_t>& attackers, const std::vector<int64_t>& defenders,
                                 int fight_type)
{
    constexpr double TEAM_LEVEL = 80;     // that of both, so it favours neither
    constexpr int NO_TIME_LIMIT = 300000; // ticks, the most that a battle accepts
    const auto team = [](const std::vector<int64_t>& lineup) {
        FightTeamArg team;
        team.team_info.source = TEAM_SOURCE_NPC;
        team.team_info.level = TEAM_LEVEL;
        team.team_info.lineups = lineup;
        return team;
    };
    Option option;
    option.fight_type = fight_type;
    option.mode = MODE_GLOBAL_MANUAL;
    option.max_tick = NO_TIME_LIMIT;
    return {fight_type, {team(attackers)}, {team(defenders)}, {option}};
}
}
