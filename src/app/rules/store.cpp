#include "app/rules/store.h"
#include "vz/Json.h"

/// The number at a place of one of the parts; 0 if there is none.
static int64_t numberAt(const vz::Json& parts, size_t which, size_t place)
{
    if (which >= parts.size() || !parts[which].is_array())
        return 0;
    auto& part = parts[which];
    return place < part.size() && part[place].is_number() ? part[place].get<int64_t>() : 0;
}

RefreshRule::RefreshRule(const std::string& column)
{
    // The column is a list of lists, of which the last two may be missing:
    //     [mode]                      a `Mode`
    //     [1, times of day ...]       when the goods change by themselves
    //     [2, 0]                      has no meaning
    //     [3, 0, limit]               how often a day players can pay for other goods, or
    //     [3, 1, privilege]           the number of the VIP privilege that says how often
    //     [4, seconds, most]          the time between free refreshes, and how many wait at most
    constexpr size_t MODE = 0, TIMES = 1, LIMIT = 3, FREE = 4; // places of the lists
    const auto parts = vz::readJson(column);
    if (!parts.is_array())
        return;
    mode = static_cast<Mode>(numberAt(parts, MODE, 0));
    if (TIMES < parts.size() && parts[TIMES].is_array())
        for (auto& time : parts[TIMES])
            if (time.is_string())
                times.push_back(time);
    isLimitPrivilege = numberAt(parts, LIMIT, 1) == 1;
    limit = numberAt(parts, LIMIT, 2);
    freeInterval = numberAt(parts, FREE, 1);
    maxFree = numberAt(parts, FREE, 2);
}
