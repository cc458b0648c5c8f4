#pragma once
#include "../player.h"
#include <map>

/// A picture of the tour, and how a player gets there. Stands in a file of its feature in this folder:
///
///     static const Stop store{"store", [](Player& player) { player.opens(STORE_VIEW, STORE_ARENA); }};
///     static const Stop poor{"store_poor", {.has = {{ITEM_DIAMOND_ENTRY, 0}}}, [](Player& player) {...}};
///
/// Each stop has a player of its own, at the home screen of an evening much played.
struct Stop
{
    using Way = void (*)(Player& player);

    Stop(const char* name, Way way);
    Stop(const char* name, Player::Options options, Way way);

    Player::Options options;
    Way way;

    static std::map<std::string, Stop*>& all();
};
