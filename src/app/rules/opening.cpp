#include "app/rules/opening.h"
#include "app/config/tables.h"
#include "table/functions.pb.h"

/// Carnival functions count the days since the player was created, not since the server opened.
static bool isCarnival(int64_t function)
{
    return std::ranges::any_of(tables().getVariable("CARNIVAL_FUNCTIONID").pairs(), // number of the carnival, function
                               [&](auto& pair) { return pair.size() > 1 && pair[1] == static_cast<double>(function); });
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
    auto days = Setting(function.start_server_days()).numbers(); // first day, unused, last day
    days.resize(3);
    auto day = static_cast<double>(isCarnival(function.entry()) ? progress.createdDays : progress.serverDays);
    today = day >= days[0] && (days[2] == 0 || day <= days[2]);
    constexpr int64_t ALL = 0;
    areMet = function.logic_type() == ALL ? level && vip && guild && today && stage : level || vip;
}
