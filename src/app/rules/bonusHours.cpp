#include "app/rules/bonusHours.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/Date.h"

/// Whether a time of day lies in the hours, both ends included.
static bool isWithin(const Setting::Texts& hours, int64_t time)
{
    return hours.size() > 1 && vz::timeOfDay(hours[0]) <= time && time <= vz::timeOfDay(hours[1]);
}

bool isBonusNow(const char* hours, int64_t serverTime)
{
    int64_t now = vz::localDate(serverTime).secondsOfDay();
    return std::ranges::any_of(tables().getVariable(hours).textPairs(),
                               [now](auto& each) { return isWithin(each, now); });
}
