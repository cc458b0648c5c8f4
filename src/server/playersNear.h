#pragma once
#include "server/Residents.h"

namespace server {

/// A test for those who are called to do something by themselves, which no player is.
inline bool isResident(Player& who)
{
    return Residents::isOne(who);
}

/// Some players of about the same level, others each time. Only those who pass the test.
std::vector<std::shared_ptr<Player>> playersNear(Player& player, size_t most, const Residents::Test& test);

}
