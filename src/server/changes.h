#pragma once
#include "server/State.h"
#include <memory>
#include <vector>

namespace msg {
class ClientNotification;
}

namespace server {

class Player;

/// What the client has to hear of a player's state after that work: new heroes, the line-up, and one notification with
/// every field that differs. Features change the state and need not think of it.
std::vector<std::unique_ptr<Message>> changes(const Undo& work, State& state);

/// What is said once more counts as of now: an older value would look like a loss, and the next one like a gain.
void renew(const std::vector<msg::ClientNotification*>& said);

/// Sets a red dot, by the field ids of RED_POINT_CHANGED and its kin. They stand in what a login brings.
void setDot(State& state, int64_t kind, int field, int64_t value);

}
