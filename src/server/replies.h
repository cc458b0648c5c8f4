#pragma once
#include "server/Connection.h"

namespace server {

// See `app/rules/numbering.h`.

/// To be called with each request before it is handled.
void noteRequestNumber(const Connection& connection, const Packet& packet);
/// True when this request has been done already: the client repeats it because the connection broke before the answer
/// came. It gets the same reply again.
bool resendReply(Connection& connection, const Packet& packet);
/// The current request has a number, so its sender waits for an answer.
bool isRequestNumbered();
/// Stores the reply to the current request, in the same transaction as its changes.
void keepReply(Player& player, const Message& reply);

}
