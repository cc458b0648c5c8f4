#include "server/prizeboxes.h"
#include "app/rules/protocol.h"
#include "vz/bits.h"

namespace server {

/// Boxes are numbered from 1. `opened` has a bit for each.
int openPrizeBox(Player& player, const std::vector<PrizeBox>& boxes, int64_t points, int64_t number, int64_t& opened,
                 Prizes* prizes)
{
    if (number < 1 || number > std::ssize(boxes))
        return proto::NOT_FOUND;
    auto& box = boxes[static_cast<size_t>(number - 1)];
    if (points < box.points)
        return proto::NOT_YET;
    if (vz::hasBit(opened, number))
        return proto::ALREADY_DONE;
    opened = vz::withBit(opened, number);
    auto fallen = roll(player.server, box.drop, player.level());
    player.give(fallen);
    if (prizes)
        prizes->MergeFrom(fallen);
    return 0;
}

bool hasUnopenedBox(const std::vector<PrizeBox>& boxes, int64_t points, int64_t opened)
{
    int64_t number = 0;
    return std::ranges::any_of(boxes, [&](auto& box) { return !vz::hasBit(opened, ++number) && points >= box.points; });
}

/// Marks all boxes that were reached as opened. The caller gives or sends what was in them.
Prizes takeUnopenedBoxes(Player& player, const std::vector<PrizeBox>& boxes, int64_t points, int64_t& opened)
{
    Prizes prizes;
    int64_t number = 0;
    for (auto& box : boxes) {
        if (vz::hasBit(opened, ++number) || points < box.points)
            continue;
        opened = vz::withBit(opened, number);
        prizes.MergeFrom(roll(player.server, box.drop, player.level()));
    }
    return prizes;
}

}
