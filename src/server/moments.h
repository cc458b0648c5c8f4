#pragma once
#include "server/State.h"
#include <algorithm>
#include <functional>

namespace server {

using Latest = int64_t (*)(int64_t now);
inline int64_t hasPassed(int64_t now)
{
    return now;
}

/// For those that a feature keeps in messages of that type, by the fields that lead to them: when something began, or
/// until when it lasts. A clock that was ahead has set them too late, and everybody would wait as long as it was wrong.
/// So none lies farther ahead than it can when its player signs in, or, of what belongs to nobody, once the clock is
/// right:
///
///     keepsMoments<save::Expeditions>({"runs.value.began"});
///     keepsMoments<save::Miner>({"switch_from"}, [](int64_t now) { return now + setting("MINING_SWITCH_INTERVAL"); });
template<class Type>
void keepsMoments(std::vector<std::string_view> fields, Latest latest = hasPassed);

/// Of what some rows let him wait for.
int64_t longestOf(const auto& rows, auto column)
{
    int64_t longest = 0;
    for (auto& row : rows)
        longest = std::max(longest, std::invoke(column, row));
    return longest;
}

// --- how it works

/// Answers whether any lay farther ahead.
bool takeBack(Message& message, std::string_view field, int64_t latest);
void addMoments(std::function<void(State& state, int64_t now)> setRight);

template<class Type>
void keepsMoments(std::vector<std::string_view> fields, Latest latest)
{
    addMoments([fields = std::move(fields), latest](State& state, int64_t now) {
        auto keys = state.keys<Type>();
        keys.push_back(0);
        for (int64_t key : keys) {
            Type right = state.look<Type>(key);
            bool wasWrong = false;
            for (auto field : fields)
                wasWrong |= takeBack(right, field, latest(now));
            if (wasWrong)
                state.change<Type>(key) = right;
        }
    });
}

}
