#pragma once
#include "app/models/logic/FightResult.h"

/// Fight inputs that the client makes by itself.
namespace logic {

/// Turns a stored fight into one that replays it: each wave gets the commands of its result. False without options.
bool getReporterArg(FightArg& fight, const std::vector<FightResult>& results);

/// A fight by hand between two line-ups of npcs, by place.
FightArg GenerateFightGeneralArg(const std::vector<int64_t>& attackers, const std::vector<int64_t>& defenders,
                                 int fight_type);

}
