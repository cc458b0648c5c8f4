/*
 * Pictures the three screens where modes are chosen, each opened at a level that suits it.
 */
#include "app/manager/screens/modes.h"
#include "Stop.h"

static const Stop trials{"trials", {.level = 36}, [](Player& player) { player.opens(ARENA_SELECT_VIEW).waits(1); }};
static const Stop shared{
    "shared_modes", {.level = 27}, [](Player& player) { player.opens(CHALLENGE_SELECT_VIEW).waits(1); }};
static const Stop contests{
    "contests", {.level = 50}, [](Player& player) { player.opens(PVP_SELECT_VIEW, 0).waits(2); }};
// The same screen as for contests, at level 36 instead of 50.
static const Stop laterContests{
    "contests_later", {.level = 36}, [](Player& player) { player.opens(PVP_SELECT_VIEW, 0).waits(2); }};
