#pragma once
#include "server/State.h"
#include <algorithm>
#include <functional>

namespace server {

using Latest = int64_t (*)(int64_t now);
inline int64_t upToNow(int64_t now)
{
    return now;
}

/// Names the fields of a message type that hold a time, such as when something began or how long it lasts. If they were
/// set while the machine's clock was ahead, the player would wait for as long as the clock was wrong. So they are put
/// back to the latest time that they can have, when the player signs in; those of the whole server once the clock is
/// right:
///
///     registerTimeFields<save::Expeditions>({"runs.value.began"});
///     registerTimeFields<save::Miner>({"switch_from"},
///                                     [](int64_t now) { return now + setting("MINING_SWITCH_INTERVAL"); });
template<class Type>
void registerTimeFields(std::vector<std::string_view> fields, Latest latest = upToNow);

/// The longest time in a column of these rows.
int64_t longestOf(const auto& rows, auto column)
{
    int64_t longest = 0;
    for (auto& row : rows)
        longest = std::max(longest, std::invoke(column, row));
    return longest;
}

// --- how it works

/// Follows a path such as "stores.value.filled" through all entries of lists and maps, and puts times at its end that
/// are later than `latest` back to it. True when there was one.
bool clampTime(Message& message, std::string_view path, int64_t latest);
void registerTimeCorrection(std::function<void(State& state, int64_t now)> correct);

template<class Type>
void registerTimeFields(std::vector<std::string_view> fields, Latest latest)
{
    registerTimeCorrection([fields = std::move(fields), latest](State& state, int64_t now) {
        auto keys = state.keys<Type>();
        keys.push_back(0); // the one without a key
        for (int64_t key : keys) {
            Type corrected = state.get<Type>(key);
            bool wasWrong = false;
            for (auto field : fields)
                wasWrong |= clampTime(corrected, field, latest(now));
            if (wasWrong)
                state.change<Type>(key) = corrected;
        }
    });
}

}
