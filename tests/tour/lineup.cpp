#include "../duel.h"
#include "Stop.h"
#include "app/manager/screens.h"

/// Six heroes, and one more to choose.
static void opensEditor(Player& player)
{
    teamOf(player, {3011, 1031, 2091, 3021, 4011, 3131});
    player.changes([](server::Player& role) {
        *role.info().mutable_units() = server::lineupOf(role, LINEUP_TYPE_MAIN).units();
    });
    player.opens(LINE_VIEW, {}).waits(2);
}

static const Stop editor{"lineup", {.level = 40}, opensEditor};
static const Stop order{"lineup_order", {.level = 40}, [](Player& player) {
                            opensEditor(player);
                            player.taps("奧義").waits(1);
                        }};
