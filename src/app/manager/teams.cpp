#include "app/manager/teams.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "vz/Date.h"

bool isTeamBonusNow(int64_t serverTime)
{
    auto now = vz::dateText("%H:%M", vz::localDate(serverTime));
    auto hours = app.configUtils->getVariable("TEAMSTAGE_INCREASE_TIME").textPairs();
    return std::ranges::any_of(hours, [&](auto& each) { return each.size() > 1 && each[0] <= now && now < each[1]; });
}
