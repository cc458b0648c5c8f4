#include "Stop.h"
#include "app/manager/constants/items.h"

/// Somebody who has seen most of the game.
static Player::Options regular()
{
    return {.name = "夜貓子",
            .has = {{ITEM_GOLD_ENTRY, 1234567}, {ITEM_DIAMOND_ENTRY, 98760}, {ITEM_ENERGY_ENTRY, 118}},
            .level = 60};
}

Stop::Stop(const char* name, Way way) : Stop(name, regular(), way) {}

Stop::Stop(const char* name, Player::Options options, Way way) : options(std::move(options)), way(way)
{
    all()[name] = this;
}

std::map<std::string, Stop*>& Stop::all()
{
    static std::map<std::string, Stop*> all;
    return all;
}
