#pragma once
#include "../team_fight.h"

/// Our six heroes with the drummer in the second place. Songs and scenes with a box need her.
inline void addDrummer(server::Player& role)
{
    constexpr int64_t DRUMMER = 4201;
    fillLineup(role);
    auto& hero = role.hero(DRUMMER) ? *role.changeHero(DRUMMER) : role.addHero(DRUMMER);
    hero.set_level(30);
    auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
    units.Set(1, DRUMMER);
    *role.changeInfo().mutable_units() = units;
}
