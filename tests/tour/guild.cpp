/*
 * Visits the guild screens, first without a guild and then as vice leader of guild 1. Membership
 * is written straight into the server's state and announced to the client by join, which has to
 * run before a screen that needs a guild. Small helpers keep that order and leave their screen on
 * top, so that a stop adds just the taps that lead further. Taps are followed by waits, because
 * the next button may not exist until the screen has been built or the server has answered.
 */
#include "app/manager/events/guild.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/guild.h"
#include "app/models/guild/GuildModel.h"
#include "server/guild.h"

// Contains no membership in spite of its name: that comes later, from join. This is why the two
// stops without a guild can use the same options.
static Player::Options guildMember()
{
    return {.name = "夜行的貓", .has = {{ITEM_GUILD_TOKEN, 8640}, {ITEM_GOLD_ENTRY, 8600}}, .level = 60};
}

/// Makes the player vice leader of a bots' guild, which has some applications.
static void join(Player& player)
{
    player.changes([](server::Player& role) {
        // Guild 1 has to exist, as the pointer is dereferenced at once. The reference leads to the
        // server's own record, so the job and the applications below are added to the guild
        // itself.
        auto& guild = *server::guildById(role.server, 1);
        (*guild.mutable_jobs())[role.info().id()] = VICE_LEADER;
        // Membership is kept twice, in the guild's jobs and in the player's stats. Both must name
        // the same job, so a change to one needs the same change in the other.
        role.changeStats().set_guild_id(1);
        role.changeStats().set_guild_name(guild.record().name());
        role.changeStats().set_guild_job(VICE_LEADER);
        role.changeStats().set_guild_level(guild.record().level());
        // Carries the same four values as the stats above, so that the client hears of the guild
        // without logging in again.
        msg::GuildInfoChangeNotify notify;
        notify.set_guild_id(1);
        notify.set_guild_name(guild.record().name());
        notify.set_guild_job(VICE_LEADER);
        notify.set_guild_level(guild.record().level());
        role.send(notify);
        // These are positions in the list of all bots, not ids. The highest one, 10, needs a list
        // of at least eleven bots.
        for (int64_t n : {2, 5, 10}) {
            auto& other = role.server.bots.all()[static_cast<size_t>(n)]->info();
            // An application holds its own copy of the bot's name, level and ability, so later
            // changes to the bot don't show in it.
            auto& apply = *guild.add_applies();
            apply.set_owner(other.id());
            apply.set_district(other.district());
            apply.set_name(other.nickname());
            apply.set_avatar(other.avatar());
            apply.set_level(other.level());
            apply.set_ability(other.ability());
        }
    });
    // Gives the notification time to reach the client before the caller opens a screen.
    player.waits(.5);
}

static const Stop none{"guild_none", guildMember(), [](Player& player) { player.opens(NO_GUILD_VIEW).waits(1); }};
static const Stop create{"guild_create", guildMember(),
                         [](Player& player) { player.opens(NO_GUILD_VIEW).waits(1).taps("建立公會").waits(.5); }};
// The long wait, 8 instead of the usual 1, lets the town get well under way before the stop ends.
static const Stop town{"guild", guildMember(), [](Player& player) {
                           join(player);
                           player.opens(GUILD_VIEW).waits(8);
                       }};
// Joins first, since the hall belongs to a guild. It returns with the hall on top, which the stops
// that tap "成員", "審核" or "公告" rely on.
static void openHall(Player& player)
{
    join(player);
    player.opens(GUILD_HALL_VIEW).waits(1);
}
static const Stop hall{"guild_hall", guildMember(), openHall};
// The screen is a template argument, so that each instance is a plain function of a Player and can
// be given to a Stop without a lambda. Both older screens are then opened up through the same "管理"
// button.
template<const vz::Screen<>& SCREEN>
static void openOlder(Player& player)
{
    join(player);
    player.opens(SCREEN).waits(1).taps("管理").waits(.5);
}
static const Stop lobby{"older_guild_lobby", guildMember(), openOlder<GUILD_LOBBY_VIEW>};
static const Stop manager{"older_guild_manager", guildMember(), openOlder<GUILD_MANAGER_VIEW>};
static const Stop members{"guild_members", guildMember(), [](Player& player) {
                              openHall(player);
                              player.taps("成員").waits(1);
                          }};
static const Stop applications{"guild_applications", guildMember(), [](Player& player) {
                                   openHall(player);
                                   player.taps("審核").waits(1);
                               }};
// The settings are reached through the applications, so this repeats the tap of the stop above and
// goes one level deeper.
static const Stop settings{"guild_settings", guildMember(), [](Player& player) {
                               openHall(player);
                               player.taps("審核").waits(1).taps("加入設定").waits(.5);
                           }};
// The first button is found by its picture instead of a text. What it opens gets a wait of 2
// before "紀錄" is tapped there.
static const Stop log_{"guild_log", guildMember(), [](Player& player) {
                           openHall(player);
                           player.tapsPicture("ui/btn_small_yellow").waits(2).taps("紀錄").waits(1);
                       }};
// Nothing is tapped here: the request for the badges is sent through the model, and the wait
// leaves time for the answer to arrive and be shown.
static const Stop badges{"guild_badges", guildMember(), [](Player& player) {
                             openHall(player);
                             app.GuildModel->GuildBadgeBuyInfoReq();
                             player.waits(1);
                         }};
static const Stop notice{"guild_notice", guildMember(), [](Player& player) {
                             openHall(player);
                             player.taps("公告").waits(.5);
                         }};
static const Stop ranking{"guild_ranking", guildMember(), [](Player& player) {
                              openHall(player);
                              player.taps("排行榜").waits(1);
                          }};
static const Stop tech{"guild_tech", guildMember(), [](Player& player) {
                           join(player);
                           player.opens(GUILD_TECH_VIEW).waits(1);
                       }};
static const Stop research{"guild_research", guildMember(), [](Player& player) {
                               join(player);
                               player.opens(GUILD_TECH_VIEW).waits(1).tapsPicture("ui/tab_side_off").waits(.5);
                           }};
// Takes the view's name as text and wraps it in a Screen without parameters, so a further guild
// view needs no constant of its own. A misspelt name is not noticed by the compiler.
static void openGuildScreen(Player& player, const char* view)
{
    join(player);
    player.opens(vz::Screen<>{view}).waits(1);
}
static const Stop exchange{"guild_exchange", guildMember(),
                           [](Player& player) { openGuildScreen(player, "GuildExchangeView"); }};
static const Stop asking{"guild_asking", guildMember(), [](Player& player) {
                             openGuildScreen(player, "GuildExchangeView");
                             player.taps("請求燈芯").waits(.5);
                         }};
static const Stop packets{"guild_packets", guildMember(),
                          [](Player& player) { openGuildScreen(player, "GuildPacketView"); }};
static const Stop welfare{"guild_welfare", guildMember(),
                          [](Player& player) { openGuildScreen(player, "GuildWelfareView"); }};
static const Stop giving{"guild_giving", guildMember(),
                         [](Player& player) { openGuildScreen(player, "GuildGivePacketView"); }};
static const Stop grabbing{"guild_grabbing", guildMember(),
                           [](Player& player) { openGuildScreen(player, "GuildRobPacketView"); }};
// Grabs the first packet through the model instead of a tap. The packets must have been loaded by
// then, for which the wait in openGuildScreen gives time, and there must be at least one, since
// the key is read from begin().
static const Stop grabbed{"guild_grabbed", guildMember(), [](Player& player) {
                              openGuildScreen(player, "GuildRobPacketView");
                              app.GuildModel->GuildRobRedPacketsReq(
                                  app.GuildModel->getRedPacketsDatas().begin()->first);
                              player.waits(3).taps("誰搶到了").waits(1); // hides the player's own share
                              // The same text is tapped again because the first tap was spent on
                              // closing the player's share; this one reaches the button.
                              player.taps("誰搶到了").waits(1);
                          }};
// Appointing is shown from the leader's side, so the jobs are rewritten while the hall is already
// open. Opening the hall first matters: join makes the player vice leader and would undo the
// promotion if it ran later.
static const Stop appointing{"guild_appointing", guildMember(), [](Player& player) {
                                 openHall(player);
                                 player.changes([](server::Player& role) {
                                     auto& jobs = *server::guildById(role.server, 1)->mutable_jobs();
                                     // A real copy, not a reference, because the map is emptied
                                     // before the loop reads the old entries.
                                     auto before = jobs;
                                     jobs.clear();
                                     // Entered before the others, so that the player has a place
                                     // whatever the size of the guild. The copy still lists the
                                     // player as vice leader, but insert leaves an existing key
                                     // alone, so LEADER stays.
                                     jobs[role.info().id()] = LEADER;
                                     // Skips the former leader, so that there is one leader. With
                                     // a leader, the player and three more members in the copy,
                                     // the result is the player and two of the three. Which two
                                     // depends on the map's order, which is not defined.
                                     for (auto& [id, job] : before) // as many as fit into the list
                                         if (job != LEADER && jobs.size() < 3)
                                             jobs.insert({id, job});
                                 });
                                 // The first wait comes before any tap, so that the changed jobs
                                 // can arrive before the member list is opened.
                                 player.waits(1).taps("成員").waits(1).taps("任命").waits(.5);
                             }};
// Writing to all members starts from the notice dialog, so that has to be opened first.
static const Stop writing{"guild_writing", guildMember(), [](Player& player) {
                              openHall(player);
                              player.taps("公告").waits(.5).taps("群發信件").waits(.5);
                          }};
