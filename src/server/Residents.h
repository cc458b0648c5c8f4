#pragma once
#include "server/Player.h"

namespace server {

/// The others who live on this server: they have heroes and a line-up like any player, and belong to guilds. They are
/// the same after every start, so nothing of them is saved.
class Residents
{
public:
    static constexpr int64_t FIRST_ID = 800001;

    explicit Residents(Server& server) : server_(server) {}

    const std::vector<std::shared_ptr<Player>>& all();
    /// None who isn't one of them.
    std::shared_ptr<Player> find(int64_t id);
    static bool isOne(int64_t id);

    /// Now and then somebody has something to say to everybody.
    void step();

private:
    Server& server_;
    std::vector<std::shared_ptr<Player>> people_; // made when they are first needed
    double nextTalk_ = 0;
};

}
