#include "app/rules/opening.h"
#include "app/config/tables.h"
#include "table/functions.pb.h"

/// Whether a function belongs to a carnival, the festival of a player's first days.
static bool isCarnival(int64_t function)
{
    for (auto& pair : tables().getVariable("CARNIVAL_FUNCTIONID").pairs()) // number of the carnival, function
        if (pair.size() > 1 && pair[1] == static_cast<double>(function))
            return true;
    return false;
}

static bool isClearedFor(const table::Function& function, const Progress& progress)
{
    int64_t stage = function.stage() ? function.stage() : function.elite_stage();
    return stage == 0 || progress.hasCleared(stage);
}

Conditions::Conditions(const table::Function& function, const Progress& progress)
    : level(progress.level >= function.player_level()), vip(progress.vip >= function.vip_level()),
      guild(progress.guildLevel >= function.guild_level()), stage(isClearedFor(function, progress))
{
    // First day, last day, and closing day: until then prizes can still be claimed. 0: it never closes.
    auto days = Setting(function.start_server_days()).numbers();
    days.resize(3);
    // A carnival counts the days since the player was created, everything else those since the server opened.
    auto day = static_cast<double>(isCarnival(function.entry()) ? progress.createdDays : progress.serverDays);
    today = day >= days[0] && (days[2] == 0 || day <= days[2]);
    bool needsAll = function.logic_type() == 0;
    // For the other type, either of the two levels is enough, whatever else is missing.
    areMet = needsAll ? level && vip && guild && today && stage : level || vip;
}
