/*
 * Registers each stop under its name while it is constructed, so defining a static Stop is enough
 * to add it to the tour.
 */
#include "Stop.h"
#include "app/manager/constants/items.h"

/// A player who has unlocked most of the game.
static Player::Options defaultOptions()
{
    return {.name = "夜貓子",
            .has = {{ITEM_GOLD_ENTRY, 1234567}, {ITEM_DIAMOND_ENTRY, 98760}, {ITEM_ENERGY_ENTRY, 118}},
            .level = 60};
}

Stop::Stop(const char* name, Open open) : Stop(name, defaultOptions(), open) {}

Stop::Stop(const char* name, Player::Options options, Open open) : options(std::move(options)), open(open)
{
    // A second stop of the same name would replace the first.
    all()[name] = this;
}

std::map<std::string, Stop*>& Stop::all()
{
    // Built on first use, because stops in other files register during static initialization,
    // whose order across files isn't fixed.
    static std::map<std::string, Stop*> all;
    return all;
}
