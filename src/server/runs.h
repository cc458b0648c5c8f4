#pragma once
#include <cstdint>

namespace server {

class State;

/// Seconds for which the server can be off after a crash without its clients having to start again.
inline constexpr int64_t RECONNECT_TIMEOUT = 180;

/// Notes in the world that a run of the server has begun. A client that reconnects can only go on if the world knows
/// the run from which the client has its data. A world that was put back from a copy may not know it.
void beginRun(State& world, int64_t now);
/// To be called now and then.
void recordAlive(State& world, int64_t now);
/// To be called when the server is stopped. Then its clients can go on however long it is off.
void endRun(State& world);
int64_t beginningOfRun(State& world);

}
