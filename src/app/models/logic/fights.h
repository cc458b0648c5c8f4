#pragma once
#include "app/models/logic/FightResult.h"

/// Fight inputs that the client creates itself.
namespace logic {

/// Turns a stored fight into a replay: each wave gets the commands of its result. False when the fight has no options.
bool getReporterArg(FightArg& fight, const std::vector<FightResult>& results);

/// A manually played fight between two line-ups of npcs, by place.
FightArg GenerateFightGeneralArg(const std::vector<int64_t>& attackers, const std::vector<int64_t>& defenders,
                                 int fight_type);
}
