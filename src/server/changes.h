#pragma once
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "server/State.h"
#include <memory>
#include <vector>

namespace msg {
class ClientNotification;
}

namespace server {

class Player;

/// The messages that bring a client up to date after a transaction: new heroes, the line-up, and one notification with
/// every field that differs. The server sends them by itself; features only change the state.
std::vector<std::unique_ptr<Message>> changes(const Transaction& transaction, State& state);

/// Brings notifications that are to be sent again up to the newest values in them. Otherwise an old value would look
/// like a loss, and the next one like a gain.
void refreshValues(const std::vector<msg::ClientNotification*>& notifications);

/// Sets a red dot; 0 turns it off. All dots are sent at login.
void setRedDot(State& state, proto::NOTIFY_RP dot, int64_t value);
void setRedDot(State& state, proto::NOTIFY_ERP dot, int64_t value);
void setRedDot(State& state, proto::NOTIFY_CRP dot, int64_t value);
void setRedDot(State& state, proto::NOTIFY_AN dot, int64_t value);
/// The same, by the kind of notification in which the dot is sent, and its field there.
void setRedDot(State& state, int64_t kind, int field, int64_t value);

}
