#include "server/prices.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/items.pb.h"

namespace server {

bool fits(Player& player, const Price& gain)
{
    auto item = tables().getItemInfoByEntry(gain.item);
    return !item || item->stackable() <= 0 || player.amount(gain.item) + gain.amount <= item->stackable();
}

}
