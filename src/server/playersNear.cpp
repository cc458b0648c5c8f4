/*
 * Asks for more candidates than are wanted, drops those that fail the test, and cuts the rest to
 * size.
 */
#include "server/playersNear.h"
#include "server/Server.h"
#include "server/finds.h"

namespace server {

std::vector<std::shared_ptr<Player>> playersNear(Player& player, size_t most, const Residents::Test& test)
{
    constexpr size_t TRIED = 8; // candidates for each that is wanted
    auto found = nearInLevel(player, TRIED * most);
    std::erase_if(found, [&](auto& other) { return test && !test(*other); });
    // Without the minimum, a short list would be filled up with null pointers.
    found.resize(std::min(found.size(), most));
    return found;
}

}
