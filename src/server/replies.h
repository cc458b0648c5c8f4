#pragma once
#include "server/Link.h"

namespace server {

/// True for a numbered request that has been done before: then its reply has been sent once more.
bool wasAnswered(Link& link, const Packet& packet);
/// The request that is at work has a number, so whoever sent it waits for an answer.
bool isNumbered();
/// Notes the reply to the request that is at work. It is saved with what the request has changed, or not at all.
void keepReply(Player& player, const Message& reply);

}
