/*
 * Shows the guild's training boss alive, in a fight and beaten, along with the dialogs around it.
 * Each stop but the last starts from openTraining, which sets the time, joins guild 1, writes the
 * boss into the server's state and only then opens the screen. The percentage given to it chooses
 * the case: 42 leaves the boss standing, 0 has it beaten, which the stops about boxes and the
 * chase build on. The fight of another member is written in afterwards, and the screen is opened a
 * second time.
 */
#include "app/rules/guildboss.h"
#include "Stop.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/guildboss.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/guildboss/GveModel.h"
#include "app/models/home/Door.h"
#include "save/guildboss.pb.h"
#include "server/guild.h"
#include "vz/Clock.h"
#include "vz/Date.h"

/// Opens the guild's training at noon, as vice leader of a bots' guild. `left`: the percentage of its health that the
/// seventh boss still has.
static Player& openTraining(Player& player, int64_t left)
{
    auto& server = *player.server;
    // A fixed hour makes the screen independent of when the tour runs. Counting from the start of
    // the server's day keeps the date.
    server.setTime(vz::startOfDay(server.now()) + 12 * server::HOUR);
    player.waits(5);
    // The client has its own clock, which is set to the server's after the jump, so that both
    // agree on the time.
    vz::Clock::get().setServerTime(server.now());
    player.changes([&](server::Player& role) { server::addMember(role, *server::guildById(server, 1), VICE_LEADER); });
    // The key is the guild's id, the same 1 that the player has just joined.
    auto& boss = server.state.change<save::GuildBoss>(1);
    boss.set_stage(7);
    boss.set_reached(7);
    // Multiplies before dividing, as these are whole numbers: 42 / 100 alone would be 0. A health
    // of 5000 would become 210000 / 100 = 2100.
    boss.set_health(guildboss::healthOf(7) * left / 100);
    // Comes after all changes, so that the screen opens with the finished state.
    Door::open(FUNCTION_GUILD_GVE);
    return player.waits(2);
}

/// Opens it while another member fights the boss.
static Player& openDuringFight(Player& player)
{
    openTraining(player, 42);
    // Leaves the screen that openTraining opened, so that opening it again shows the fight written
    // below.
    player.goesBack().waits(1);
    auto& server = *player.server;
    auto& boss = server.state.change<save::GuildBoss>(1);
    // The third bot of the guild, so the guild needs at least three. It must be someone other than
    // the player for the screen to show another member's fight.
    boss.set_fighter(server.bots.ofGuild(1)[2]->info().id());
    // Ends 90 seconds from now, well after the wait below, so the fight is still going on when the
    // stop ends.
    boss.set_fights_until(server.now() + 90);
    Door::open(FUNCTION_GUILD_GVE);
    return player.waits(4.5);
}

static const Player::Options OPTIONS{.name = "夜行的貓", .level = 40};
static const Stop lesson{"gve", OPTIONS, [](Player& player) { openDuringFight(player); }};
static const Stop beaten{"gve_beaten", OPTIONS, [](Player& player) { openTraining(player, 0); }};
static const Stop runaway{"gve_runaway", OPTIONS,
                          [](Player& player) { openTraining(player, 0).taps("追上去").waits(1); }};
static const Stop boxes{"gve_boxes", OPTIONS,
                        [](Player& player) { openTraining(player, 0).taps("最後一擊").waits(1); }};
// Finds its box in two steps: the tap on "50%" opens the boxes, then one is opened through the
// model. The 7 matches the stage that openTraining sets.
static const Stop found{"gve_found", OPTIONS, [](Player& player) {
                            openTraining(player, 0).taps("50%").waits(1);
                            app.GuildModel->gveModel().openBox(7, 2, 3);
                            player.waits(2).taps("點一下").waits(1);
                        }};
static const Stop clear{"gve_clear", OPTIONS,
                        [](Player& player) { openTraining(player, 0).taps("通關寶箱").waits(1); }};
static const Stop tomorrow{"gve_tomorrow", OPTIONS,
                           [](Player& player) { openTraining(player, 42).taps("明天的課").waits(1); }};
static const Stop rules{"gve_rules", OPTIONS, [](Player& player) { openTraining(player, 42).taps("規則").waits(1); }};
static const Stop rankings{"gve_ranking", OPTIONS,
                           [](Player& player) { openTraining(player, 42).taps("排行榜").waits(2); }};
static const Stop guilds{"gve_ranking_guilds", OPTIONS, [](Player& player) {
                             openTraining(player, 42).taps("排行榜").waits(2).taps("公會進度").waits(2);
                         }};

/// Opens the older screen of the same boss.
static void openOlderScreen(Player& player)
{
    // Still needed for the older screen, since it sets up the guild, the clock and the boss. The
    // older screen is then opened on top of the newer one.
    openTraining(player, 42);
    player.opens(GUILD_GVE_VIEW).waits(1);
}
static const Stop older{"gve_older", OPTIONS, openOlderScreen};
static const Stop cheer{"gve_older_cheer", OPTIONS, [](Player& player) {
                            openOlderScreen(player);
                            player.taps("鼓舞").waits(1);
                        }};
// Skips openTraining, so the player has no guild here and the boss is left as it is.
static const Stop list{"gve_older_list", OPTIONS, [](Player& player) { player.opens(GUILD_LIST_VIEW).waits(1); }};
