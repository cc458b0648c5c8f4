#pragma once
#include "server/State.h"
#include <memory>
#include <vector>

namespace server {

/// What the client has to hear after a player's state went from one to the other: new heroes, the line-up, and one
/// notification with every field that differs. Features change the state and need not think of it.
std::vector<std::unique_ptr<Message>> changes(State& before, State& after);

}
