#include "server/chests.h"
#include "app/rules/protocol.h"
#include "vz/bits.h"

namespace server {

int openChest(Player& player, const std::vector<Chest>& chests, int64_t points, int64_t number, int64_t& opened,
              Prizes* prizes)
{
    if (number < 1 || number > std::ssize(chests))
        return proto::NOT_FOUND;
    auto& chest = chests[static_cast<size_t>(number - 1)];
    if (points < chest.points)
        return proto::NOT_YET;
    if (vz::hasBit(opened, number))
        return proto::ALREADY_DONE;
    opened = vz::withBit(opened, number);
    auto fallen = roll(player.server, chest.drop, player.level());
    player.give(fallen);
    if (prizes)
        prizes->MergeFrom(fallen);
    return 0;
}

Prizes takeUnopenedChests(Player& player, const std::vector<Chest>& chests, int64_t points, int64_t& opened)
{
    Prizes prizes;
    int64_t number = 0;
    for (auto& chest : chests) {
        if (vz::hasBit(opened, ++number) || points < chest.points)
            continue;
        opened = vz::withBit(opened, number);
        prizes.MergeFrom(roll(player.server, chest.drop, player.level()));
    }
    return prizes;
}

}
