/*
 * Answers two questions about team stages: whether the bonus hours are running, and how strong a
 * stage's strongest enemy group is.
 */
#include "app/manager/teams.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include "vz/Date.h"

bool isTeamBonusNow(int64_t serverTime)
{
    auto now = vz::dateText("%H:%M", vz::localDate(serverTime));
    auto hours = app.configUtils->getVariable("TEAMSTAGE_INCREASE_TIME").textPairs();
    // Compares as text, so hours need two digits. With "12:00" and "14:00", 12:00 counts and 14:00
    // doesn't.
    return std::ranges::any_of(hours, [&](auto& each) { return each.size() > 1 && each[0] <= now && now < each[1]; });
}

int64_t teamStagePower(const table::TeamstageInfo& stage)
{
    int64_t most = 0;
    // Groups without an entry in the configuration are skipped; if none is found, the result is 0.
    for (int64_t entry : stage.group())
        if (auto group = app.configUtils->getNpcGroupInfo(entry))
            most = std::max(most, group->ability());
    return most;
}
