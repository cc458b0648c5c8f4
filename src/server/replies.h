#pragma once
#include "server/Connection.h"

namespace server {

/// True when this request has been done already: the client repeats it because the connection broke before the answer
/// came. It gets the same reply again. See `app/rules/numbering.h`.
bool resendReply(Connection& connection, const Packet& packet);
/// The current request has a number, so its sender waits for an answer.
bool hasRequestNumber();
/// Stores the reply to the current request, in the same transaction as its changes.
void keepReply(Player& player, const Message& reply);

}
