#include "app/rules/store.h"
#include "vz/Json.h"

/// Reads [[mode], [1, times of day ...], [2, 0], [3, whether it is a privilege, limit], [4, seconds, most]].
RefreshRule::RefreshRule(const std::string& column)
{
    enum { MODE, TIMES, LIMIT = 3, FREE };
    auto parts = vz::readJson(column);
    if (!parts.is_array())
        return;
    auto partOf = [&parts](size_t which) -> const vz::Json& {
        static const auto NOTHING = vz::Json::array();
        return which < parts.size() && parts[which].is_array() ? parts[which] : NOTHING;
    };
    auto number = [&partOf](size_t which, size_t place) -> int64_t {
        auto& part = partOf(which);
        return place < part.size() && part[place].is_number() ? part[place].get<int64_t>() : 0;
    };
    mode = static_cast<Mode>(number(MODE, 0));
    for (auto& time : partOf(TIMES))
        if (time.is_string())
            times.push_back(time);
    isLimitPrivilege = number(LIMIT, 1) == 1;
    limit = number(LIMIT, 2);
    freeInterval = number(FREE, 1);
    maxFree = number(FREE, 2);
}
