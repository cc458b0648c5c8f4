/*
 * Registers pictures of the town screen, in states that differ by the player's level and heroes.
 * Each stop pairs the options for a player with a function that brings the screen up, and main.cpp
 * saves the picture once that function returns. The waits let the town load and its animations
 * settle first.
 */
#include "app/manager/events/home.h"
#include "../team_fight.h"
#include "Stop.h"
#include "app/manager/constants/functions.h"

/// A player with six heroes, who all walk through the town.
static Player::Options withHeroes(int64_t level)
{
    return {.name = "夜行的貓", .level = level, .prepare = fillLineup};
}

/// Leaves nothing to upgrade, so that no red dots are shown.
static void upgradeEverything(server::Player& role)
{
    // fillLineup comes first, because the loop below dereferences changeHero for each of
    // OUR_HEROES without a check.
    constexpr int64_t EXPERIENCE = 16000;
    fillLineup(role);
    role.changeInfo().set_xp(EXPERIENCE);
    for (int64_t entry : OUR_HEROES) {
        auto& hero = *role.changeHero(entry);
        hero.clear_fetters();
        for (auto& piece : *hero.mutable_equips())
            piece.set_quality(15), piece.set_level(120);
    }
}

static const Stop town{
    "home", {.name = "夜行的貓", .level = 60, .prepare = upgradeEverything}, [](Player& player) { player.waits(6); }};
static const Stop newcomer{"home_new", {.name = "新人"}, [](Player& player) { player.waits(6); }};
static const Stop more{"home_more", withHeroes(60), [](Player& player) {
                           player.waits(5);
                           app.events.dispatch(OPEN_FUNCTION, FUNCTION_FUN_PANEL);
                           player.waits(.5);
                       }};
static const Stop shops{"home_shops", withHeroes(60), [](Player& player) {
                            player.waits(5);
                            app.events.dispatch(OPEN_FUNCTION, FUNCTION_SHOP_PANEL);
                            player.waits(.5);
                        }};
/// The level that unlocks the trials.
static const Stop opened{"home_opened", {.name = "新人", .level = 9}, [](Player& player) {
                             // The player is in town at level 9 before the server raises the level
                             // to 11, so the running game sees the change happen instead of
                             // starting with it.
                             player.waits(3);
                             player.changes([](server::Player& role) { role.changeInfo().set_level(11); });
                             player.waits(1.2).taps("點一下").waits(1.2);
                         }};
