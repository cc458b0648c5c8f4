#include "app/manager/screens/guildwar.h"
#include "../field.h"
#include "Stop.h"
#include "app/models/home/Door.h"
#include "message/guildwar.pb.h"
#include "save/guildwar.pb.h"
#include "server/guild.h"

/// One of 白鷺旅團, which has fought last week too.
static const Player::Options FIGHTER{.name = "夜行的貓", .level = 57, .prepare = [](server::Player& role) {
                                         practised(role);
                                         auto& guild = *server::guildById(role.server, 1);
                                         (*guild.mutable_jobs())[role.info().id()] = MEMBER;
                                         server::updateMembership(role);
                                     }};

/// On that day and hour of the next war's week; he has signed up for it, or not.
static Player& atWar(Player& player, int64_t day, int64_t hour, bool isSignedUp = true)
{
    int64_t now = player.server->now();
    int64_t monday = vz::startOfDay(now) + (8 - (vz::localDate(now).week + 6) % 7 - 1) * vz::DAY;
    comesTo(player, monday + 12 * 3600);
    if (isSignedUp)
        player.opens(GUILD_GVG_VIEW).waits(2).taps("點燈報名").waits(1).goesBack().waits(1);
    comesTo(player, monday + day * vz::DAY + hour * 3600);
    return player.opens(GUILD_GVG_VIEW).waits(2);
}

static const Stop apply{"gvg", FIGHTER, [](Player& player) { atWar(player, 3, 20, false); }};
static const Stop applied{"gvg_applied", FIGHTER, [](Player& player) { atWar(player, 3, 20); }};
static const Stop names{"gvg_names", FIGHTER, [](Player& player) { atWar(player, 3, 20).taps("名單").waits(1); }};
static const Stop prizes{"gvg_prizes", FIGHTER, [](Player& player) { atWar(player, 3, 20).taps("獎勵").waits(1); }};
static const Stop rules{"gvg_rules", FIGHTER, [](Player& player) { atWar(player, 3, 20).taps("規則").waits(1); }};
static const Stop fight{"gvg_fight", FIGHTER, [](Player& player) { atWar(player, 5, 15).waits(1); }};
static const Stop attacks{"gvg_attacks", FIGHTER, [](Player& player) { atWar(player, 5, 20).taps("戰況").waits(1); }};
static const Stop beaten{"gvg_beaten", FIGHTER, [](Player& player) {
                             atWar(player, 5, 15).tapsPicture("ui/btn_small_yellow");
                             player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4);
                         }};
static const Stop before{"gvg_before", FIGHTER, [](Player& player) { atWar(player, 6, 12).waits(1); }};
static const Stop duel{"gvg_duel", FIGHTER, [](Player& player) { atWar(player, 6, 20).waits(3.4); }};
static const Stop won{"gvg_won", FIGHTER, [](Player& player) { atWar(player, 6, 21).waits(40); }};
static const Stop matches{"gvg_matches", FIGHTER, [](Player& player) { atWar(player, 6, 22).taps("賽程").waits(1); }};
static const Stop last{"gvg_last", FIGHTER, [](Player& player) { atWar(player, 8, 12).taps("上週戰果").waits(1); }};
