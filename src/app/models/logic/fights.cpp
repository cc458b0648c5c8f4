#include "app/models/logic/fights.h"

namespace logic {

bool getReporterArg(FightArg& fight, const std::vector<FightResult>& results)
{
    if (fight.options.empty())
        return false;
    std::vector<Option> waves;
    for (const FightResult& result : results) {
        Option& wave = waves.emplace_back(fight.options[0]);
        wave.reporter_mode = true;
        wave.round = static_cast<int>(waves.size());
        wave.commands = result.commands;
    }
    fight.options = std::move(waves);
    return true;
}
}
