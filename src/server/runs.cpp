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
    if (std::abs(now - runs.seen()) > RECONNECT_TIMEOUT)
        began.Clear();
    began.Add(began.empty() ? now : std::max(now, began[began.size() - 1] + 1));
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
