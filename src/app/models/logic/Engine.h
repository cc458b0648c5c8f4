#pragma once
#include "app/models/logic/Battle.h"
#include <memory>

namespace logic {

/// Builds the waves of a fight and drives them.
class Engine
{
public:
    explicit Engine(BattleEnvironment& env) : env(env) {}

    /// None for teams that can't fight; `error` then says why.
    std::unique_ptr<Battle> Fight(const FightTeamArg& attacker, const FightTeamArg& defender, const Option& option,
                                  std::string& error);
    /// One tick; true when the wave has ended and its result is there.
    bool tick(Battle& battle);
    /// All ticks to the end.
    void run(Battle& battle);

    BattleEnvironment& env;
};

}
