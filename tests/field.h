#pragma once
#include "message/lineup.pb.h"
#include "player.h"
#include "server/lineup.h"
#include "vz/Clock.h"
#include "vz/Date.h"

// For modes in which others count.

/// The player gets the heroes of somebody who is as far as he is: {.level = 57, .prepare = practised}.
inline void practised(server::Player& role)
{
    for (auto& who : role.server.bots.all()) {
        if (who->level() != role.level())
            continue;
        *role.state.change<msg::QueryMyselfHeroRes>().mutable_heroes() =
            who->state.get<msg::QueryMyselfHeroRes>().heroes();
        *server::lineupOf(role, 0).mutable_units() = server::lineupOf(*who, 0).units();
        *role.changeInfo().mutable_units() = who->info().units();
        role.changeInfo().set_ability(who->info().ability());
    }
}

/// Goes on at the next noon: some things are closed at night.
inline Player& atNoon(Player& player)
{
    int64_t now = player.server->now(), noon = vz::startOfDay(now) + 12 * vz::HOUR;
    if (noon < now)
        noon = vz::startOfDay(now + 24 * vz::HOUR) + 12 * vz::HOUR;
    player.server->setTime(noon);
    vz::Clock::get().setServerTime(noon);
    return player.waits(1);
}

/// Time goes on to that moment. On another day the game greets him first.
inline Player& comesTo(Player& player, int64_t moment)
{
    bool isAnotherDay = vz::startOfDay(player.server->now()) != vz::startOfDay(moment);
    player.server->setTime(moment);
    vz::Clock::get().setServerTime(static_cast<double>(moment));
    if (isAnotherDay)
        player.waitsFor([&] { return player.sees("新的一天"); }).waits(1).taps("確定");
    return player.waits(2);
}
