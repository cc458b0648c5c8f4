#pragma once
#include <cstdint>

namespace server {

class State;

/// Players whose line broke come back and go on with what their game knows. A world that was put back from a copy
/// doesn't know all of it: it lacks what the server has run since, and the end of the time in which it was copied. So
/// the world notes each time that the server runs, and the game is told which of them it remembers.
void beginRun(State& world, int64_t now);
/// Now and then, and at the end.
void goOnRunning(State& world, int64_t now);

}
