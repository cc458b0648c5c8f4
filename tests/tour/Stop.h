#pragma once
#include "../player.h"
#include <map>

/// A stop of the tour: a screen of which `build/tour` writes a picture, and how a player gets there. It is defined in
/// its feature's file in this folder:
///
///     static const Stop store{"store", [](Player& player) { player.opens(STORE_VIEW, STORE_ARENA_ENTRY); }};
///     static const Stop poor{"store_poor", {.has = {{ITEM_DIAMOND_ENTRY, 0}}}, [](Player& player) {...}};
///
/// Each stop starts with a new player at the home screen.
struct Stop
{
    using Open = void (*)(Player& player);

    Stop(const char* name, Open open);
    Stop(const char* name, Player::Options options, Open open);

    Player::Options options;
    Open open;

    static std::map<std::string, Stop*>& all();
};
