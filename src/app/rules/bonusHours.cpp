#include "app/rules/bonusHours.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/Date.h"

bool isBonusNow(const char* hours, int64_t serverTime)
{
    auto now = vz::dateText("%H:%M", vz::localDate(serverTime));
    return std::ranges::any_of(tables().getVariable(hours).textPairs(),
                               [&](auto& each) { return each.size() > 1 && each[0] <= now && now < each[1]; });
}
