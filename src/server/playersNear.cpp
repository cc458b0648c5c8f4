#include "server/playersNear.h"
#include "server/Server.h"

namespace server {

std::vector<std::shared_ptr<Player>> playersNear(Player& player, size_t most, const Residents::Test& test)
{
    constexpr int64_t REACH = 8; // levels
    std::vector<std::shared_ptr<Player>> found;
    auto& all = player.server.players();
    if (all.size() < 2)
        return found;
    // From somewhere in the list once around, so that nobody looks at thousands to find a few.
    auto next = std::next(all.begin(), player.server.chance.between(0, static_cast<int64_t>(all.size()) - 1));
    for (size_t i = 0; i < all.size() && found.size() < most; i++) {
        auto& other = next->second;
        if (other.get() != &player && std::abs(other->level() - player.level()) <= REACH && (!test || test(*other)))
            found.push_back(other);
        if (++next == all.end())
            next = all.begin();
    }
    return found;
}

}
