#include "server/Player.h"
#include "server/Server.h"

namespace server {

msg::HeroRecord* Player::hero(int64_t entry)
{
    for (auto& hero : *state.get<msg::QueryMyselfHeroRes>().mutable_heroes())
        if (hero.entry() == entry)
            return &hero;
    return nullptr;
}

static msg::InventoryItem* held(Player& player, int64_t entry)
{
    for (auto& item : *player.state.get<msg::QueryMyselfRes>().mutable_inventory())
        if (item.entry() == entry)
            return &item;
    return nullptr;
}

int64_t Player::amount(int64_t entry)
{
    auto item = held(*this, entry);
    return item ? item->amount() : 0;
}

void Player::add(int64_t entry, int64_t amount)
{
    auto item = held(*this, entry);
    if (!item) {
        item = state.get<msg::QueryMyselfRes>().add_inventory();
        item->set_entry(entry);
    }
    item->set_amount(item->amount() + amount);
}

void Player::tell(const Message& message)
{
    if (auto open = link.lock())
        open->send(message);
}

}
