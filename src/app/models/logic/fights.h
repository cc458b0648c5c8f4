#pragma once
#include "app/models/logic/FightResult.h"

/// Fight inputs that the client creates itself.
namespace logic {

/// Turns a stored fight into a replay: each wave gets the commands of its result. False when the fight has no options.
bool getReporterArg(FightArg& fight, const std::vector<FightResult>& results);

/// A fight between any two line-ups of npcs, by place. The player commands the attackers, without a time limit.
FightArg GenerateFightGeneralArg(const std::vector<int64_t>& attackers, const std::vector<int64_t>& defenders,
                                 int fight_type);
}
