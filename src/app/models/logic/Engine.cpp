/*
 * Prepares a battle and drives it to its end. `Fight` only sets it up and validates it; `run` then
 * repeats `tick` until one reports the end.
 */
#include "app/models/logic/Engine.h"

namespace logic {

std::unique_ptr<Battle> Engine::Fight(const FightTeamArg& attacker, const FightTeamArg& defender, const Option& option,
                                      std::string& error)
{
    auto battle = std::make_unique<Battle>(env);
    battle->Init(attacker, defender, option);
    error = battle->Validate();
    // With an error, the battle is destroyed here and the caller gets null and the text.
    return error.empty() ? std::move(battle) : nullptr;
}

bool Engine::tick(Battle& battle)
{
    constexpr std::string_view DASHES = "-----------------------------------";
    if (battle.ticks == 0) {
        battle.logBattle("\n{} Fight Start {}\n", DASHES, DASHES);
        battle.BeforeFight();
    }
    battle.tracer.NewRecord(battle.ticks);
    const bool isOver = battle.Tick();
    // Raised before `AfterFight`, which thus sees 1 if the first tick ends the fight.
    ++battle.ticks;
    if (isOver) {
        battle.AfterFight();
        battle.logBattle("\n{} Fight END {}\n", DASHES, DASHES);
    }
    return isOver;
}

void Engine::run(Battle& battle)
{
    // A traced fight skips no ticks.
    const bool isWatched = battle.env.isTracing || battle.tracer.isOpen();
    while (!tick(battle))
        if (!isWatched)
            battle.skipTicks(battle.idleTicks());
}

}
