#include "app/manager/events/guild.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/guild.h"
#include "app/models/guild/GuildModel.h"
#include "server/guild.h"

/// In one of the residents' guilds, as its vice leader.
static Player::Options member()
{
    return {.name = "夜行的貓", .has = {{ITEM_GUILD_TOKEN, 8640}, {ITEM_GOLD_ENTRY, 8600}}, .level = 60};
}

static void join(Player& player)
{
    player.changes([](server::Player& role) {
        auto& guild = *server::guildById(role.server, 1);
        (*guild.mutable_jobs())[role.info().id()] = VICE_LEADER;
        role.changeStats().set_guild_id(1);
        role.changeStats().set_guild_name(guild.record().name());
        role.changeStats().set_guild_job(VICE_LEADER);
        role.changeStats().set_guild_level(guild.record().level());
        msg::GuildInfoChangeNotify notify;
        notify.set_guild_id(1);
        notify.set_guild_name(guild.record().name());
        notify.set_guild_job(VICE_LEADER);
        notify.set_guild_level(guild.record().level());
        role.send(notify);
        for (int64_t n : {2, 5, 10}) {
            auto& other = role.server.bots.all()[static_cast<size_t>(n)]->info();
            auto& apply = *guild.add_applies();
            apply.set_owner(other.id());
            apply.set_district(other.district());
            apply.set_name(other.nickname());
            apply.set_avatar(other.avatar());
            apply.set_level(other.level());
            apply.set_ability(other.ability());
        }
    });
    player.waits(.5);
}

static const Stop none{"guild_none", member(), [](Player& player) { player.opens(NO_GUILD_VIEW).waits(1); }};
static const Stop create{"guild_create", member(),
                         [](Player& player) { player.opens(NO_GUILD_VIEW).waits(1).taps("建立公會").waits(.5); }};
static const Stop town{"guild", member(), [](Player& player) {
                           join(player);
                           player.opens(GUILD_VIEW).waits(8);
                       }};
static void openHall(Player& player)
{
    join(player);
    player.opens(GUILD_HALL_VIEW).waits(1);
}
static const Stop hall{"guild_hall", member(), openHall};
template<const vz::Screen<>& SCREEN>
static void openOlder(Player& player)
{
    join(player);
    player.opens(SCREEN).waits(1).taps("管理").waits(.5);
}
static const Stop lobby{"older_guild_lobby", member(), openOlder<GUILD_LOBBY_VIEW>};
static const Stop manager{"older_guild_manager", member(), openOlder<GUILD_MANAGER_VIEW>};
static const Stop members{"guild_members", member(), [](Player& player) {
                              openHall(player);
                              player.taps("成員").waits(1);
                          }};
static const Stop applications{"guild_applications", member(), [](Player& player) {
                                   openHall(player);
                                   player.taps("審核").waits(1);
                               }};
static const Stop settings{"guild_settings", member(), [](Player& player) {
                               openHall(player);
                               player.taps("審核").waits(1).taps("加入設定").waits(.5);
                           }};
static const Stop log_{"guild_log", member(), [](Player& player) {
                           openHall(player);
                           player.tapsPicture("ui/btn_small_yellow").waits(2).taps("紀錄").waits(1);
                       }};
static const Stop badges{"guild_badges", member(), [](Player& player) {
                             openHall(player);
                             app.GuildModel->GuildBadgeBuyInfoReq();
                             player.waits(1);
                         }};
static const Stop notice{"guild_notice", member(), [](Player& player) {
                             openHall(player);
                             player.taps("公告").waits(.5);
                         }};
static const Stop ranking{"guild_ranking", member(), [](Player& player) {
                              openHall(player);
                              player.taps("排行榜").waits(1);
                          }};
static const Stop tech{"guild_tech", member(), [](Player& player) {
                           join(player);
                           player.opens(GUILD_TECH_VIEW).waits(1);
                       }};
static const Stop research{"guild_research", member(), [](Player& player) {
                               join(player);
                               player.opens(GUILD_TECH_VIEW).waits(1).tapsPicture("ui/tab_side_off").waits(.5);
                           }};
static void visit(Player& player, const char* view)
{
    join(player);
    player.opens(vz::Screen<>{view}).waits(1);
}
static const Stop exchange{"guild_exchange", member(), [](Player& player) { visit(player, "GuildExchangeView"); }};
static const Stop asking{"guild_asking", member(), [](Player& player) {
                             visit(player, "GuildExchangeView");
                             player.taps("請求燈芯").waits(.5);
                         }};
static const Stop packets{"guild_packets", member(), [](Player& player) { visit(player, "GuildPacketView"); }};
static const Stop welfare{"guild_welfare", member(), [](Player& player) { visit(player, "GuildWelfareView"); }};
static const Stop giving{"guild_giving", member(), [](Player& player) { visit(player, "GuildGivePacketView"); }};
static const Stop grabbing{"guild_grabbing", member(), [](Player& player) { visit(player, "GuildRobPacketView"); }};
static const Stop grabbed{"guild_grabbed", member(), [](Player& player) {
                              visit(player, "GuildRobPacketView");
                              app.GuildModel->GuildRobRedPacketsReq(
                                  app.GuildModel->getRedPacketsDatas().begin()->first);
                              player.waits(3).taps("誰搶到了").waits(1); // his share goes away
                              player.taps("誰搶到了").waits(1);
                          }};
static const Stop appointing{"guild_appointing", member(), [](Player& player) {
                                 openHall(player);
                                 player.changes([](server::Player& role) {
                                     auto& jobs = *server::guildById(role.server, 1)->mutable_jobs();
                                     auto before = jobs;
                                     jobs.clear();
                                     jobs[role.info().id()] = LEADER;
                                     for (auto& [id, job] : before) // no more than fit into the list
                                         if (job != LEADER && jobs.size() < 3)
                                             jobs[id] = job;
                                 });
                                 player.waits(1).taps("成員").waits(1).taps("任命").waits(.5);
                             }};
static const Stop writing{"guild_writing", member(), [](Player& player) {
                              openHall(player);
                              player.taps("公告").waits(.5).taps("群發信件").waits(.5);
                          }};
