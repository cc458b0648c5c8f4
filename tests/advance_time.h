#pragma once
#include "player.h"
#include "vz/Clock.h"
#include "vz/Date.h"

/// Sets the clock forward to the next noon, because some modes close at night.
inline Player& advanceToNoon(Player& player)
{
    int64_t now = player.server->now(), noon = vz::startOfDay(now) + 12 * vz::HOUR;
    if (noon < now)
        noon = vz::startOfDay(now + 24 * vz::HOUR) + 12 * vz::HOUR;
    player.server->setTime(noon);
    vz::Clock::get().setServerTime(noon);
    return player.waits(1);
}

/// Sets the clock forward to this time. On another day, closes the game's dialog about it.
inline Player& advanceTo(Player& player, int64_t time)
{
    bool isAnotherDay = vz::startOfDay(player.server->now()) != vz::startOfDay(time);
    player.server->setTime(time);
    vz::Clock::get().setServerTime(static_cast<double>(time));
    if (isAnotherDay)
        player.waitsFor([&] { return player.sees("新的一天"); }).waits(1).taps("確定");
    return player.waits(2);
}
