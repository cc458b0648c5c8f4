#pragma once
#include "app/rules/protocol.h"
#include "server/Feature.h"
#include "server/Server.h"

namespace server {

/// Registers a developers' command. Only a server that was started for development answers it.
template<class Request, class Reply>
void command(void (*work)(Player&, const Request&))
{
    static void (*const WORK)(Player&, const Request&) = work; // static, because `on` takes no captures
    on<Request>(+[](Player& player, const Request& request, Reply& reply) -> int {
        if (!player.server.options().isDevelopment)
            return proto::NOT_FOUND;
        WORK(player, request);
        reply.set_data("好了");
        return 0;
    });
}

/// Registers a request that only the developers' tools still send.
template<class Request, class Reply>
void forDevelopment(int (*answer)(Player&, const Request&, Reply&))
{
    static int (*const ANSWER)(Player&, const Request&, Reply&) = answer; // static, because `on` takes no captures
    on<Request>(+[](Player& player, const Request& request, Reply& reply) -> int {
        return player.server.options().isDevelopment ? ANSWER(player, request, reply) : proto::NOT_FOUND;
    });
}

}
