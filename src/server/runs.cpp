#include "server/runs.h"
#include "save/runs.pb.h"
#include "server/State.h"
#include "server/keepNewest.h"

namespace server {

/// Notes this run in the world. A client that reconnects can only go on if the world knows the run from which the
/// client has its data. A world that was put back from an older copy doesn't.
void beginRun(State& world, int64_t now)
{
    constexpr int MAX_KEPT = 10;
    auto& runs = world.change<save::Runs>();
    auto& began = *runs.mutable_began();
    bool canClientsGoOn = std::abs(now - runs.seen()) <= RECONNECT_TIMEOUT;
    if (!canClientsGoOn)
        began.Clear();
    int64_t number = began.empty() ? now : std::max(now, began[began.size() - 1] + 1); // no two runs have the same
    began.Add(number);
    keepNewest(began, MAX_KEPT);
    recordAlive(world, now);
}

void recordAlive(State& world, int64_t now)
{
    world.change<save::Runs>().set_seen(now);
}

int64_t beginningOfRun(State& world)
{
    auto& began = world.get<save::Runs>().began();
    return began.empty() ? 0 : began[began.size() - 1];
}

}
