#pragma once
#include "server/Player.h"

namespace server {

/// Answers a question whose reply is kept of the player just as it is sent:
///
///     on(tellKept<msg::FundQueryReq, msg::FundQueryRes>);
template<class Request, class Reply>
int tellKept(Player& player, const Request&, Reply& reply)
{
    reply = player.state.look<Reply>();
    return 0;
}

}
