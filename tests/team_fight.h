#pragma once
#include "app/manager/constants/fights.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/models/logic/constants.h"
#include "player.h"
#include "server/fights.h"
#include "server/lineup.h"

using Heroes = std::vector<int64_t>;

inline const Heroes OUR_HEROES{3011, 1031, 2091, 3021, 4011, 3131};
inline const Heroes ENEMY_HEROES{3161, 2071, 3051, 3201, 4201, 3101};

/// Puts these heroes into the player's line-up, at level 60, and returns that team.
inline msg::FightTeamArg setTeam(Player& player, const Heroes& heroes)
{
    player.changes([&](server::Player& role) {
        auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
        units.Clear();
        // Adds all heroes at once, because each new hero makes the others stronger.
        for (auto& team : {OUR_HEROES, ENEMY_HEROES})
            for (int64_t entry : team)
                if (!role.hero(entry))
                    role.addHero(entry);
        for (int64_t entry : heroes) {
            auto& hero = role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
            hero.set_level(60);
            hero.set_grade(6);
            units.Add(entry);
        }
    });
    msg::FightTeamArg team;
    *team.mutable_team_info() = server::teamOf(player.role(), LINEUP_TYPE_MAIN);
    team.mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY);
    return team;
}

/// Our six heroes as the line-up, each a grade above the one before.
inline void fillLineup(server::Player& role)
{
    auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
    int place = 0;
    for (int64_t entry : OUR_HEROES) {
        auto& hero = role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
        hero.set_level(30);
        hero.set_grade(place);
        units.Set(place++, entry);
    }
    *role.changeInfo().mutable_units() = units;
}

/// Six other heroes as the line-up, all of the same level and grade.
inline void fillEvenLineup(server::Player& role, int64_t level, int64_t grade)
{
    auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
    units.Clear();
    for (int64_t entry : {1031, 2071, 3061, 3011, 2091, 4011}) {
        auto& hero = role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
        hero.set_level(level);
        hero.set_grade(grade);
        units.Add(entry);
    }
    *role.changeInfo().mutable_units() = units;
}

/// Our six heroes with a strong player's levels and equipment.
inline void giveStrongTeam(Player& player)
{
    setTeam(player, OUR_HEROES);
    player.changes([](server::Player& role) {
        for (int64_t entry : OUR_HEROES) {
            auto& hero = *role.changeHero(entry);
            hero.set_level(100);
            hero.set_grade(10);
            for (auto& piece : *hero.mutable_equips())
                piece.set_quality(15), piece.set_level(100);
        }
    });
}

/// In the fight on the screen.
inline void turnOnAutoFight(Player& player)
{
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }).waits(2);
    player.tapsPicture("fight_btn_text_manual.png");
}

/// A test fight of our heroes against these waves of enemies.
inline FightParamPtr testFight(Player& player, const std::vector<Heroes>& waves = {ENEMY_HEROES},
                               const Heroes& ours = OUR_HEROES)
{
    auto param = std::make_shared<FightParam>();
    auto& fight = param->fight_arg;
    fight = server::fightAgainst(player.role(), FIGHT_TYPE_TEST, LINEUP_TYPE_MAIN, {});
    *fight.mutable_attackers(0) = setTeam(player, ours);
    for (auto& foes : waves) {
        auto& team = *fight.add_defenders() = setTeam(player, foes);
        team.mutable_team_info()->set_name("赤焰魔軍");
    }
    param->stage_entry = ARENA_STAGE_ENTRY;
    return param;
}
