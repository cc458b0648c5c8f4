/*
 * Shows the guild's sale: its wagon, the dialog of a ware, a purchase and the ranking. The player
 * is put into guild 1 during preparation, and openSale then moves the time into the sale before it
 * opens the screen.
 */
#include "../advance_time.h"
#include "Stop.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/home/Door.h"
#include "server/guild.h"
#include "server/season.h"

static const Player::Options OPTIONS{
    .has = {{ITEM_DIAMOND_ENTRY, 12480}}, .level = 57, .prepare = [](server::Player& role) {
        server::addMember(role, *server::guildById(role.server, 1), MEMBER);
        server::updateMembership(role);
    }};

/// Opens the sale on its second evening.
static Player& openSale(Player& player)
{
    // The start is asked from the server's season, so the stops follow the sale's dates. From a
    // start at midnight, 44 hours are one day and 20 hours, eight in the evening of the second
    // day.
    auto sale = server::seasonOf(*player.server, activity_type::AC_HAPPYBUY);
    advanceTo(player, sale.from + 44 * 3600);
    Door::open(FUNCTION_GUILD_HAPPYBUY);
    return player.waits(2);
}

static const Stop wagon{"happybuy", OPTIONS, [](Player& player) { openSale(player); }};
static const Stop dialog{"happybuy_dialog", OPTIONS, [](Player& player) { openSale(player).taps("升品石").waits(1); }};
// Raises the amount once with the plus before confirming; the longer wait leaves time for the
// purchase and what follows it.
static const Stop soldOut{"happybuy_sold_out", OPTIONS, [](Player& player) {
                              openSale(player).taps("無名燈芯").waits(1).tapsPicture("ui/row_step_plus");
                              player.taps("確定").waits(4);
                          }};
static const Stop ladder{"happybuy_ladder", OPTIONS, [](Player& player) { openSale(player).taps("排行榜").waits(2); }};
