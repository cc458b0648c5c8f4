#pragma once
#include "server/Player.h"

namespace server {

/// Handler for a query whose reply is stored in the player's state just as it is sent:
///
///     on(replyFromState<msg::FundQueryReq, msg::FundQueryRes>);
template<class Request, class Reply>
int replyFromState(Player& player, const Request&, Reply& reply)
{
    reply = player.state.get<Reply>();
    return 0;
}

}
