#pragma once
#include "server/Player.h"

namespace server {

/// Handler for a query whose reply is stored in the player's state just as it is sent:
///
///     on(tellKept<msg::FundQueryReq, msg::FundQueryRes>);
template<class Request, class Reply>
int tellKept(Player& player, const Request&, Reply& reply)
{
    reply = player.state.look<Reply>();
    return 0;
}

}
