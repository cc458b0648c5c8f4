#pragma once
#include "server/Residents.h"

namespace server {

/// True for bots, false for players.
inline bool isBot(Player& who)
{
    return Residents::isOne(who);
}

/// Random other players of about the same level, if they pass the test.
std::vector<std::shared_ptr<Player>> playersNear(Player& player, size_t most, const Residents::Test& test);

}
