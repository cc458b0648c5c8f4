#pragma once
#include "client.h"
#include "copyBotHeroes.h"

/// A second player on the same server, as strong as the bots of his level.
struct OtherPlayer : Client
{
    std::shared_ptr<server::Player> self;

    OtherPlayer(server::Server& server, const std::string& name, int64_t level) : Client(server)
    {
        EXPECT_EQ(create(name), 0);
        self = server.player(role().player().id());
        server.change(*self, [&] {
            self->changeInfo().set_level(level);
            self->changeInfo().set_nickname(name);
            copyBotHeroes(*self);
            return 0;
        });
    }
};
