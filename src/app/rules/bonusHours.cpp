#include "app/rules/bonusHours.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/Date.h"
#include "vz/Text.h"

/// Seconds after midnight of "12:30".
static int64_t secondOf(std::string_view hour)
{
    auto parts = vz::split(hour, ":");
    auto part = [&](size_t place) {
        return place < parts.size() ? static_cast<int64_t>(vz::toNumber(parts[place]).value_or(0)) : 0;
    };
    return part(0) * 3600 + part(1) * 60;
}

/// Whether a time of day lies in the hours, both ends included.
static bool isWithin(const Setting::Texts& hours, int64_t timeOfDay)
{
    return hours.size() > 1 && secondOf(hours[0]) <= timeOfDay && timeOfDay <= secondOf(hours[1]);
}

bool isBonusNow(const char* hours, int64_t serverTime)
{
    int64_t now = vz::localDate(serverTime).secondsOfDay();
    return std::ranges::any_of(tables().getVariable(hours).textPairs(),
                               [now](auto& each) { return isWithin(each, now); });
}
