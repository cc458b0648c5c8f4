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

/// Leads one of the residents' guilds, at noon. `left` is what the lion of the seventh lesson still has, in percent.
static Player& trains(Player& player, int64_t left)
{
    auto& server = *player.server;
    server.setTime(vz::startOfDay(server.now()) + 12 * server::HOUR);
    player.waits(5);
    vz::Clock::get().setServerTime(server.now());
    player.changes(
        [&](server::Player& role) { (*server::guildById(server, 1)->mutable_jobs())[role.info().id()] = VICE_LEADER; });
    auto& boss = server.state.change<save::GuildBoss>(1);
    boss.set_stage(7);
    boss.set_reached(7);
    boss.set_health(guildboss::healthOf(7) * left / 100);
    Door::open(FUNCTION_GUILD_GVE);
    return player.waits(2);
}

/// While another member is at him.
static Player& watches(Player& player)
{
    trains(player, 42);
    player.goesBack().waits(1);
    auto& server = *player.server;
    auto& boss = server.state.change<save::GuildBoss>(1);
    boss.set_fighter(server.bots.ofGuild(1)[2]->info().id());
    boss.set_fights_until(server.now() + 90);
    Door::open(FUNCTION_GUILD_GVE);
    return player.waits(4.5);
}

static const Player::Options LAMPLIGHTER{.name = "夜行的貓", .level = 40};
static const Stop lesson{"gve", LAMPLIGHTER, [](Player& player) { watches(player); }};
static const Stop beaten{"gve_beaten", LAMPLIGHTER, [](Player& player) { trains(player, 0); }};
static const Stop runaway{"gve_runaway", LAMPLIGHTER,
                          [](Player& player) { trains(player, 0).taps("追上去").waits(1); }};
static const Stop boxes{"gve_boxes", LAMPLIGHTER, [](Player& player) { trains(player, 0).taps("最後一擊").waits(1); }};
static const Stop found{"gve_found", LAMPLIGHTER, [](Player& player) {
                            trains(player, 0).taps("50%").waits(1);
                            app.GuildModel->gveModel().openBox(7, 2, 3);
                            player.waits(2).taps("點一下").waits(1);
                        }};
static const Stop clear{"gve_clear", LAMPLIGHTER, [](Player& player) { trains(player, 0).taps("通關寶箱").waits(1); }};
static const Stop tomorrow{"gve_tomorrow", LAMPLIGHTER,
                           [](Player& player) { trains(player, 42).taps("明天的課").waits(1); }};
static const Stop rules{"gve_rules", LAMPLIGHTER, [](Player& player) { trains(player, 42).taps("規則").waits(1); }};
static const Stop rankings{"gve_ranking", LAMPLIGHTER,
                           [](Player& player) { trains(player, 42).taps("排行榜").waits(2); }};
static const Stop guilds{"gve_ranking_guilds", LAMPLIGHTER,
                         [](Player& player) { trains(player, 42).taps("排行榜").waits(2).taps("公會進度").waits(2); }};

/// The same lion as he was before there were lessons.
static void remembers(Player& player)
{
    trains(player, 42);
    player.opens(GUILD_GVE_VIEW).waits(1);
}
static const Stop older{"gve_older", LAMPLIGHTER, remembers};
static const Stop cheer{"gve_older_cheer", LAMPLIGHTER, [](Player& player) {
                            remembers(player);
                            player.taps("鼓舞").waits(1);
                        }};
static const Stop list{"gve_older_list", LAMPLIGHTER, [](Player& player) { player.opens(GUILD_LIST_VIEW).waits(1); }};
