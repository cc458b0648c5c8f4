#pragma once
#include "message/lineup.pb.h"
#include "player.h"
#include "server/lineup.h"

/// Gives the player the heroes and the line-up of the last bot of his level: {.level = 57, .prepare = copyBotHeroes}.
inline void copyBotHeroes(server::Player& role)
{
    for (auto& bot : role.server.bots.all()) {
        if (bot->level() != role.level())
            continue;
        *role.state.change<msg::QueryMyselfHeroRes>().mutable_heroes() =
            bot->state.get<msg::QueryMyselfHeroRes>().heroes();
        *server::lineupOf(role, 0).mutable_units() = server::lineupOf(*bot, 0).units();
        *role.changeInfo().mutable_units() = bot->info().units();
        role.changeInfo().set_ability(bot->info().ability());
    }
}
