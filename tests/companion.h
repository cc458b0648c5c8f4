#pragma once
#include "client.h"
#include "field.h"

/// Somebody at his own game, as strong as others of that level.
struct Companion : Client
{
    std::shared_ptr<server::Player> self;

    Companion(server::Server& server, const std::string& name, int64_t level) : Client(server)
    {
        EXPECT_EQ(create(name), 0);
        self = server.player(role().player().id());
        server.change(*self, [&] {
            self->changeInfo().set_level(level);
            self->changeInfo().set_nickname(name);
            practised(*self);
            return 0;
        });
    }
};
