#include "app/models/logic/Commander.h"
#include <algorithm>
#include <limits>

namespace logic {

/// The engine carries out one command of each kind a tick. So if there are several, only the last one is kept.
void Commander::Init(const std::vector<Op>& records)
{
    for (const Op& record : records) {
        const bool isForEngine = record.flag >= OP_FLAG_SPELL && record.flag <= OP_FLAG_SURRENDER;
        if (isForEngine) // others are the tutorial's: whoever runs the engine applies them himself
            commands_[record.flag][record.tick] = record;
    }
}

const Op* Commander::peek(int flag, int tick) const
{
    const auto found = commands_[flag].find(tick);
    return found == commands_[flag].end() ? nullptr : &found->second;
}

int Commander::nextTick(int from) const
{
    int next = std::numeric_limits<int>::max();
    for (const auto& commands : commands_)
        if (const auto found = commands.lower_bound(from); found != commands.end())
            next = std::min(next, found->first);
    return next;
}

void Commander::Clear()
{
    for (auto& commands : commands_)
        commands.clear();
}

}
