#include "server/prizeboxes.h"
#include "app/rules/protocol.h"
#include "vz/bits.h"

namespace server {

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

static bool isUnopened(const PrizeBox& box, int64_t number, int64_t points, int64_t opened)
{
    return points >= box.points && !vz::hasBit(opened, number);
}

bool hasUnopenedBox(const std::vector<PrizeBox>& boxes, int64_t points, int64_t opened)
{
    for (size_t i = 0; i < boxes.size(); i++)
        if (isUnopened(boxes[i], static_cast<int64_t>(i) + 1, points, opened))
            return true;
    return false;
}

Prizes takeUnopenedBoxes(Player& player, const std::vector<PrizeBox>& boxes, int64_t points, int64_t& opened)
{
    Prizes prizes;
    for (size_t i = 0; i < boxes.size(); i++) {
        int64_t number = static_cast<int64_t>(i) + 1;
        if (!isUnopened(boxes[i], number, points, opened))
            continue;
        opened = vz::withBit(opened, number);
        prizes.MergeFrom(roll(player.server, boxes[i].drop, player.level()));
    }
    return prizes;
}

}
