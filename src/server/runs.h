#pragma once
#include <cstdint>

namespace server {

class State;

/// Seconds for which the server can be off without its clients having to start again.
inline constexpr int64_t RECONNECT_TIMEOUT = 180;

/// A client that reconnects goes on with the state that it knows. When the world was put back from a copy, the server
/// no longer knows all of that. So the world notes each run of the server, and a client that signs in learns which runs
/// this world remembers.
void beginRun(State& world, int64_t now);
/// To be called now and then, and at the end.
void recordAlive(State& world, int64_t now);
/// When the present run began.
int64_t beginningOfRun(State& world);

}
