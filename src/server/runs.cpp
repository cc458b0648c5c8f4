#include "server/runs.h"
#include "save/runs.pb.h"
#include "server/State.h"
#include "server/keepNewest.h"

namespace server {

void beginRun(State& world, int64_t now)
{
    constexpr int MAX_KEPT = 10;
    auto& runs = world.change<save::Runs>();
    auto& began = *runs.mutable_began();
    // `seen` is when the server last ran with this world. If that is long ago and the run has no end, the world was
    // probably put back from a copy that was made meanwhile.
    bool canClientsGoOn = runs.ended() || std::abs(now - runs.seen()) <= RECONNECT_TIMEOUT;
    if (!canClientsGoOn)
        began.Clear();
    int64_t number = began.empty() ? now : std::max(now, began[began.size() - 1] + 1); // no two runs have the same
    began.Add(number);
    keepNewest(began, MAX_KEPT);
    runs.set_ended(false);
    recordAlive(world, now);
}

void recordAlive(State& world, int64_t now)
{
    world.change<save::Runs>().set_seen(now);
}

void endRun(State& world)
{
    world.change<save::Runs>().set_ended(true);
}

int64_t beginningOfRun(State& world)
{
    auto& began = world.get<save::Runs>().began();
    return began.empty() ? 0 : began[began.size() - 1];
}

}
