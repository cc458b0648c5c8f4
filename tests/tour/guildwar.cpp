/*
 * Follows a guild war through its week, from signing up on Monday to looking back on the Tuesday
 * after. openWar moves the server's time to the coming week, signs the guild up unless told not
 * to, and moves on to the wanted day and hour. Which phase a stop shows thus follows from the day
 * and hour it passes. The guild is joined earlier, while the player is prepared.
 */
#include "app/manager/screens/guildwar.h"
#include "../advance_time.h"
#include "../copyBotHeroes.h"
#include "Stop.h"
#include "app/models/home/Door.h"
#include "message/guildwar.pb.h"
#include "save/guildwar.pb.h"
#include "server/guild.h"

/// A member of a bots' guild, which also fought last week.
static const Player::Options OPTIONS{.name = "夜行的貓", .level = 57, .prepare = [](server::Player& role) {
                                         // Gives the role heroes to fight with, then a guild, and
                                         // finally updates the membership, which has to follow
                                         // addMember to take the new guild into account.
                                         copyBotHeroes(role);
                                         server::addMember(role, *server::guildById(role.server, 1), MEMBER);
                                         server::updateMembership(role);
                                     }};

// Days of the guild war's week, after its Monday.
constexpr int64_t THURSDAY = 3, SATURDAY = 5, SUNDAY = 6, NEXT_TUESDAY = 8;

/// Opens the guild war at this day and hour of its next week.
static Player& openWar(Player& player, int64_t day, int64_t hour, bool isSignedUp = true)
{
    int64_t now = player.server->now();
    // Turns a weekday counted from Sunday as 0 into days since Monday: Monday 1 becomes 0,
    // Wednesday 3 becomes 2, and Sunday 0 becomes 6.
    int64_t sinceMonday = (vz::localDate(now).week + 6) % 7;
    // Picks the Monday of the next week, which is ahead even if today is Monday: then 7 days are
    // added, on a Wednesday 5, on a Sunday 1. Time therefore never has to run backwards.
    int64_t monday = vz::startOfDay(now) + (7 - sinceMonday) * vz::DAY;
    advanceTo(player, monday + 12 * 3600);
    // Signing up happens on Monday at noon, before time moves on to the wanted day. Going back
    // closes the screen, so that the next opening shows the later phase.
    if (isSignedUp)
        player.opens(GUILD_GVG_VIEW).waits(2).taps("點燈報名").waits(1).goesBack().waits(1);
    // THURSDAY and 20 give three days and 20 hours after Monday's midnight.
    advanceTo(player, monday + day * vz::DAY + hour * 3600);
    return player.opens(GUILD_GVG_VIEW).waits(2);
}

static const Stop apply{"gvg", OPTIONS, [](Player& player) { openWar(player, THURSDAY, 20, false); }};
static const Stop applied{"gvg_applied", OPTIONS, [](Player& player) { openWar(player, THURSDAY, 20); }};
static const Stop names{"gvg_names", OPTIONS,
                        [](Player& player) { openWar(player, THURSDAY, 20).taps("名單").waits(1); }};
static const Stop prizes{"gvg_prizes", OPTIONS,
                         [](Player& player) { openWar(player, THURSDAY, 20).taps("獎勵").waits(1); }};
static const Stop rules{"gvg_rules", OPTIONS,
                        [](Player& player) { openWar(player, THURSDAY, 20).taps("規則").waits(1); }};
static const Stop fight{"gvg_fight", OPTIONS, [](Player& player) { openWar(player, SATURDAY, 15).waits(1); }};
static const Stop attacks{"gvg_attacks", OPTIONS,
                          [](Player& player) { openWar(player, SATURDAY, 20).taps("戰況").waits(1); }};
static const Stop beaten{"gvg_beaten", OPTIONS, [](Player& player) {
                             openWar(player, SATURDAY, 15).tapsPicture("ui/btn_small_yellow");
                             // The fight takes as long as it takes, so this waits for its "繼續"
                             // button, with 600 as the limit, instead of a fixed time.
                             player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4);
                         }};
static const Stop before{"gvg_before", OPTIONS, [](Player& player) { openWar(player, SUNDAY, 12).waits(1); }};
static const Stop duel{"gvg_duel", OPTIONS, [](Player& player) { openWar(player, SUNDAY, 20).waits(3.4); }};
static const Stop won{"gvg_won", OPTIONS, [](Player& player) { openWar(player, SUNDAY, 21).waits(40); }};
static const Stop matches{"gvg_matches", OPTIONS,
                          [](Player& player) { openWar(player, SUNDAY, 22).taps("賽程").waits(1); }};
// NEXT_TUESDAY is 8 days after the war's Monday and so lies in the following week, which makes
// this war the last one.
static const Stop last{"gvg_last", OPTIONS,
                       [](Player& player) { openWar(player, NEXT_TUESDAY, 12).taps("上週戰果").waits(1); }};
