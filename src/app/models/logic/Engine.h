#pragma once
#include "app/models/logic/Battle.h"
#include <memory>

namespace logic {

/// Creates the waves of a fight and runs them.
class Engine
{
public:
    explicit Engine(BattleEnvironment& env) : env(env) {}

    /// Prepares a wave for `tick` or `run`. Null for teams that can't fight: `error` then says why.
    std::unique_ptr<Battle> Fight(const FightTeamArg& attacker, const FightTeamArg& defender, const Option& option,
                                  std::string& error);
    /// One tick; true when the wave has ended and its result is there.
    bool tick(Battle& battle);
    void run(Battle& battle);

    BattleEnvironment& env;
};

}
