#include "server/Server.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/prizes.h"
#include "app/models/logic/constants.h"
#include "app/rules/protocol.h"
#include "client.h"
#include "message/arena.pb.h"
#include "message/artifact.pb.h"
#include "message/bag.pb.h"
#include "message/battle.pb.h"
#include "message/campaign.pb.h"
#include "message/chat.pb.h"
#include "message/friends.pb.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "message/player.pb.h"
#include "message/recruit.pb.h"
#include "message/store.pb.h"
#include "message/task.pb.h"
#include "server/attempt.h"
#include "server/chat.h"
#include "server/fights.h"
#include "server/growth.h"
#include "server/operators.h"
#include "server/refusals.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include "vz/calendar.h"
#include "vz/ranges.h"
#include <csignal>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sqlite3.h>
#include <sys/resource.h>

using server::Server;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

/// Game tables with two heroes, two stages and the monsters of the battle engine's tests.
struct SmallTables
{
    std::string folder = testing::TempDir() + "server-data-" + std::to_string(getpid());

    SmallTables()
    {
        namespace fs = std::filesystem;
        fs::remove_all(folder);
        fs::create_directories(folder + "/text");
        for (auto& file : fs::directory_iterator(fs::path(FIGHTS_FOLDER) / "data"))
            add(file.path().filename(), *vz::readFile(file.path()));
        addTable("hero_info", "entry class gender vocation_id is_active item convert_num quality equip",
                 {"3011 1 1 1 1 3011 30 2 {30110,30111,30112,30113,}",
                  "2021 1 1 2 1 2021 30 2 {20210,20211,20212,20213,}", "601 12 1 1 0 0 0 1 {0,0,0,0,}",
                  "602 12 1 1 0 0 0 1 {0,0,0,0,}"});
        addTable("hero_quality_info", "id hero_entry quality sub_entry", {"1 3011 2 3012", "2 2021 2 2022"});
        addTable(
            "hero_spell_info", "entry normal_attack_spell tran_spell spell aureole",
            {"3012 102 0 {113,0,0,} 0", "2022 102 0 {0,0,0,} 0", "7001 102 0 {113,0,0,} 0", "7002 102 0 {0,0,0,} 0"});
        addTable("hero_upgrade",
                 "entry hero_entry grade require_level gold item amount attr_base attr_grow spell_fight spell_level",
                 {"1 3012 0 2 1000 {20,0,} {5,0,} {1000.0,300.0,5000.0,} {50.0,20.0,350.0,} \"[[0,0]]\" 0",
                  "2 3012 1 0 0 {0,0,} {0,0,} {2000.0,600.0,9000.0,} {70.0,30.0,500.0,} \"[[0,0]]\" 0"});
        addTable("hero_levelup", "level exp", {"1 80", "2 130", "3 180"});
        addTable("player_levelup", "level need_exp recovery_energy hero_max_level", {"1 20 5 3", "2 1000 5 5"});
        addTable("equip_levelup_cost", "position level cost_value",
                 {"0 1 10", "0 2 12", "1 1 10", "1 2 12", "2 1 10", "3 1 10"});
        addTable("equip_upquality_info",
                 "entry position quality next_quality required_player_level attr_class attr_base attr_grow",
                 {"1 0 10 20 5 {2001,0,0,0,} {16.0,0.0,0.0,0.0,} {2.0,0.0,0.0,0.0,}"});
        addTable("item_info", "entry class stackable price exp arg",
                 {"1 100 999999999 0 0 {0,0,}", "2 100 1500 0 0 {0,0,}", "3 100 0 0 0 {0,0,}", "101 2 0 100 60 {0,0,}",
                  "200001 30 0 0 0 {502,0,}", "40101 50 0 5 0 {0,0,}", "40102 50 0 0 0 {0,0,}"});
        addTable("item_compose", "item_id material amount", {"40102 {40101,0,0,} {4,0,0,}"});
        addTable("drop_group", "drop_id drop_group_id probability", {"500 1 1.0", "501 2 1.0", "502 3 1.0"});
        addTable("drop_base", "drop_group_id drop_type item_id amount weight min_level max_level",
                 {"1 20 101 2 10 1 255", "2 20 3 30 10 1 255", "3 30 2021 1 10 1 255"});
        addTable("vip_info", "entry vip",
                 {"1060 {\"5\",\"7\",}", "1520 {\"12\",\"20\",}", "1270 {\"[[1,4],[2,0]]\",\"\",}"});
        addTable("chapter_info", "entry idx catalog star_req award", {"10000 1 1 {3,6,9,} {502,500,500,}"});
        addTable(
            "stage_info",
            "entry idx catalog last_stage chapter unlock_level energy maxcount gold player_xp unit_xp visible_drops "
            "first_drop group",
            {"10010 1 1 0 10000 1 6 2 100 25 100 500 501 {9001,0,0,0,0,0,}",
             "10020 2 1 10010 10000 1 6 2 100 25 100 500 501 {9002,0,0,0,0,0,}"});
        addTable(
            "npc_info", "entry hero_entry hero_spell level class quality upgrade attr_base",
            {"700 601 7002 1 10 1 0 {50.0,10.0,500.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,}",
             "701 602 7002 1 10 1 0 {900000.0,900000.0,9000000.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,}"});
        addTable("npc_group_info", "entry npc name spells",
                 {"9001 {700,0,0,0,0,0,} 0 \"{}\"", "9002 {701,0,0,0,0,0,} 0 \"{}\""});
        addTable("task_info", "entry class require_type progress child parent drops player_xp score player_level valid",
                 {"1 1 3997697 1 0 0 500 10 \"[[1,40]]\" 1 1", "1001 0 131076 2 1002 0 501 0 \"\" 1 1",
                  "1002 0 131076 9 0 1001 501 0 \"\" 1 1"});
        addTable("daily_chapter_info", "entry idx unlock_level open_days max_times",
                 {"1001 1 1 \"[1,2,3,4,5,6,7]\" 2"});
        addTable("daily_stage_info",
                 "entry idx chapter pre_stage_need unlock_level invisible_drops first_drop npc_group",
                 {"1001 1 1001 0 1 500 501 9001", "1002 2 1001 1001 1 500 501 9001"});
        addTable("friendship_info", "hero_entry order condition effect",
                 {"3011 1 \"[0,2021]\" \"[[0,2001,16]]\"", "3011 2 \"[3,901]\" \"[[0,2001,8]]\""});
        addTable("fetter_info", "entry hero", {"400000 3011"});
        addTable("fetter_upgrade_info", "entry fetter level hero cond_class cond_value attr_class attr_value",
                 {"1 400000 0 {2021,0,0,} {1,0,0,} {1,0,0,} {2001,0,0,} {32.0,0.0,0.0,}",
                  "2 400000 1 {2021,0,0,} {1,0,0,} {0,0,0,} {2001,0,0,} {0.0,0.0,0.0,}"});
        addTable("artifact_info", "entry quality catalog exp can_equip attr_class attr_base attr_grow",
                 {"901 3 1 100 1 {2001,} {64.0,} {8.0,}", "902 3 1 100 1 {2001,} {64.0,} {8.0,}",
                  "903 3 2 100 1 {2001,} {64.0,} {8.0,}"});
        addTable("artifact_levelup", "level required_player_level quality_3_exp", {"1 1 150", "2 1 300", "3 50 600"});
        addTable("avatar_info", "entry catalog way", {"3011 1 1", "2021 1 1", "10000 2 0"});
        addTable("gacha_info",
                 "entry cost_type cost_num ten_num rep_type rep_num extra_drop_id free_cd_time first_drop",
                 {"1000 451 1 10 0 0 0 86400 502", "2000 3 280 2680 452 1 0 86400 0"});
        addTable("gacha_group", "entry gacha_group drop_id weight", {"1 4 500 10", "2 1 502 10", "3 1 501 0"});
        addTable("gacha_order", "entry class order weight special",
                 {"1 1 1 \"[[4,100]]\" 0", "2 2 1 \"[[4,100]]\" 0", "3 2 2 \"[[1,100]]\" 1"});
        addTable("store_info", "entry goods_amount refresh_rule refresh_cost refresh_cost_item",
                 {"1 2 \"[[0],[1,\\\"12:00\\\",\\\"24:00\\\"],[2,0]]\" \"[[20,1],[50,9]]\" 3"});
        addTable(
            "store_goods_info", "entry store drop_type item amount weight price_item price limit",
            {"1 1 20 101 5 10 {1,0,} {100,0,} 3", "2 1 20 101 5 10 {1,0,} {100,0,} 3", "3 1 20 2 1 0 {1,0,} {1,0,} 0"});
        addTable("mall_goods_info", "entry category item_id item_amount item_price level_limit",
                 {"1 20 101 2 \"[[10,2],[20,9]]\" 1", "2 20 101 2 \"[[10,2]]\" 9"});
        // Must exist, but no test uses them.
        for (auto table : {"hero_star_info", "hero_advance_info", "artifact_refine"})
            add(table, "return {\n},0");
        auto settings = *vz::readFile(folder + "/text/variables");
        settings.replace(settings.find("\n}"), std::string::npos,
                         R"(,
{key="PLAYER_LINEUP_MAX_NUM",value="[[1,1],[2,2]]",memo=""},
{key="EQUIP_LEVELUP_MAXLEVEL_MUL",value="2",memo=""},
{key="BUY_GOLD_COST",value="[[0,1],[10,2],[20,3]]",memo=""},
{key="BUY_GOLD_NUM",value="1000",memo=""},
{key="BUY_GOLD_LEVEL_NUM",value="100",memo=""},
{key="BUY_GOLD_TIMES_RATIO",value="0.1",memo=""},
{key="TASK_SCORE_AWARD",value="[[40,500],[80,501]]",memo=""},
{key="ENERGY_RECOVERY_TIME",value="300",memo=""},
{key="CHANGE_NICKNAME_COST",value="[[0,1],[100,3]]",memo=""},
{key="ARTIFACT_EXP_GOLD_RATIO",value="2",memo=""},
{key="TURNTABLE_BOXES",value="[[5]]",memo=""}
},24)");
        add("variables", settings);
        add("expression", "return {\n{entry=1,expression=\"$[1]*(1+$[2]/10000)+$[3]\"},\n"
                          "{entry=2,expression=\"$[1]*(1+$[2]/10000)+$[3]\"},\n"
                          "{entry=3,expression=\"$[1]*(1+$[2]/10000)+$[3]\"},\n"
                          "{entry=1000,expression=\"$[1]/10+$[2]+$[3]\"}\n},4");
        app.configs->open(folder);
    }

    ~SmallTables() { std::filesystem::remove_all(folder); }

    /// Each row has its values in the order of the columns, separated by blanks.
    void addTable(const std::string& name, const std::string& columns, const std::vector<std::string>& rows)
    {
        auto names = vz::split(columns, " ");
        std::string text = "return {";
        for (auto& row : rows) {
            auto values = vz::split(row, " ");
            std::string fields;
            for (size_t i = 0; i < names.size(); i++)
                fields += (i ? "," : "") + names[i] + "=" + values[i];
            text += (&row == &rows[0] ? "\n{" : ",\n{") + fields + "}";
        }
        add(name, text + "\n}," + std::to_string(rows.size()));
    }
    void add(const std::string& name, const std::string& text)
    {
        std::string error;
        std::ofstream(folder + "/text/" + name) << text;
        if (auto form = Table::form(name)) {
            auto table = Table::fromText(*form, text, error);
            ASSERT_TRUE(table) << name << ": " << error;
            std::ofstream(folder + "/" + name + ".bin") << table->encoded();
        }
    }
};

constexpr int64_t START = 1782000000; // 21 June 2026, midnight UTC

// What the small tables above contain.
constexpr int64_t GOLD = 1, ENERGY = 2, DIAMONDS = 3, POTION = 101, TICKET = 451, DIAMOND_TICKET = 452;
constexpr int64_t HERO = 3011, OTHER_HERO = 2021; // a new player has the first one
constexpr int64_t FIRST_STAGE = 10010, SECOND_STAGE = 10020;

struct LocalServer : testing::Test
{
    std::string save = testing::TempDir() + "server-save-" + std::to_string(getpid());
    std::unique_ptr<Server> server;

    LocalServer()
    {
        static SmallTables tables;
        if (app.configs->folder() != tables.folder)
            app.configs->open(tables.folder);
        removeFiles();
        vz::Clock::get().setDeviceTime(START);
        start();
    }
    ~LocalServer() override
    {
        server.reset();
        removeFiles();
    }
    void removeFiles()
    {
        for (auto& file : server::WorldFile::files(save))
            std::filesystem::remove_all(file);
    }
    void start(uint16_t port = 0)
    {
        server = std::make_unique<Server>(Server::Options{.save = save, .port = port, .seed = 7});
    }
    void letPass(int seconds)
    {
        for (; seconds > 0; seconds--)
            vz::Clock::get().step(1), server->step();
    }
    /// Sends a web request: GET, or POST if it has a body.
    vz::HttpResponse fetch(const std::string& path, const std::string& body = "")
    {
        vz::Http http;
        vz::Owner screen;
        vz::HttpResponse answer;
        http.send({server->httpAddress() + path, "POST", {}, body}, screen.ownerRef(),
                  [&](auto& received) { answer = received; });
        for (int i = 0; i < 2000 && http.pending(); i++)
            http.step(), waitForDelivery(), server->step();
        return answer;
    }
};

/// Does the work while the process may have only so many open files (RLIMIT_NOFILE), or write files only up to this
/// length (RLIMIT_FSIZE), as on a full disk.
void withLimit(decltype(RLIMIT_FSIZE) resource, rlim_t limit, const std::function<void()>& work)
{
    std::signal(SIGXFSZ, SIG_IGN); // else writing more would end the process
    rlimit usual{};
    getrlimit(resource, &usual);
    rlimit lowered{limit, usual.rlim_max};
    setrlimit(resource, &lowered);
    work();
    setrlimit(resource, &usual);
}

}

TEST_F(LocalServer, ReportsItsAddressAndStatus)
{
    auto ask = [&](const std::string& path, const std::string& body) {
        return vz::partOf(vz::readJson(fetch(path, body).body), "data");
    };
    auto servers = ask("server/", "gameId=1&opId=1&appId=1.game&columns=a");
    auto own = servers["list"][0];
    EXPECT_EQ(vz::numberIn(own, "socket_port"), server->port());
    EXPECT_EQ(ask("getRecommendServer/", "opId=1")["recommend"][0], own["server_id"]);
    EXPECT_EQ(ask("server/server/list.php?", "gameId=1&opId=1&gameOpId=2")[0], own);
    std::string id = own["server_id"].dump();
    EXPECT_EQ(ask("getServerStatus/", "serverId=" + id)["status"], 0);
    server->status = Server::IN_REPAIR;
    EXPECT_EQ(ask("getServerStatus/", "serverId=" + id)["status"], 1);
    EXPECT_EQ(ask("getServerStatus/", "serverId=5")["status"], 3) << "no such server";
    EXPECT_FALSE(ask("getNoticeList/", "lang=tw")["list"].empty());

    Client client(*server);
    msg::QuerySrvInfoReq query;
    query.set_server_id(std::stoll(id));
    auto info = client.ask<msg::QuerySrvInfoRes>(query);
    EXPECT_EQ(info.addr(), "127.0.0.1:" + std::to_string(server->port()));
}

TEST_F(LocalServer, ReportsItsHostName)
{
    server.reset();
    server = std::make_unique<Server>(Server::Options{.save = save, .host = "localhost"});
    EXPECT_TRUE(server->httpAddress().starts_with("http://localhost:"));
    msg::QuerySrvInfoReq query;
    query.set_server_id(server->options().id);
    auto address = "localhost:" + std::to_string(server->port());
    EXPECT_EQ(Client(*server).ask<msg::QuerySrvInfoRes>(query).addr(), address);
}

TEST_F(LocalServer, RefusesAWrongToken)
{
    std::string log;
    vz::onLog([&](auto, auto line) { log += line; });
    Client client(*server);
    EXPECT_EQ(client.signIn("小明", "secret-ticket"), proto::NOCHARACTERFOUND);
    EXPECT_EQ((client.signIn<msg::GameplayReq, msg::GameplayRes>("小明", "secret-ticket")), 0);
    auto role = client.role();
    EXPECT_EQ(role.player().level(), 1);
    EXPECT_EQ(role.server_open_days(), 1);

    Client stranger(*server);
    EXPECT_EQ(stranger.signIn("小明", "guess"), proto::SIGN_IN_REFUSED);
    EXPECT_EQ(stranger.signIn("小明", ""), proto::SIGN_IN_REFUSED);
    EXPECT_FALSE(stranger.take<msg::QueryMyselfRes>());
    stranger.send(msg::QueryMyselfReq());
    stranger.step(20);
    EXPECT_EQ(stranger.link.state(), vz::TcpConnection::State::Closed)
        << "only sign-in requests are allowed before the sign-in";

    // A second sign-in closes the first connection and sends it the reason.
    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "secret-ticket"), 0);
    EXPECT_EQ(client.take<msg::DisconnectNotify>()->reason(), proto::SIGNED_IN_ELSEWHERE);
    client.step(20);
    EXPECT_EQ(client.link.state(), vz::TcpConnection::State::Closed);
    EXPECT_EQ(again.role().player().id(), role.player().id());

    vz::onLog({});
    EXPECT_THAT(log, Not(HasSubstr("secret-ticket")));
    server.reset();
    EXPECT_THAT(*vz::readFile(save), Not(HasSubstr("secret-ticket")));
}

TEST_F(LocalServer, NotifiesOfChangedFieldsUnlessTheRequestFails)
{
    Client client(*server);
    client.create("小明");
    auto player = server->player(client.role().player().id());
    player->add(GOLD, 500);

    EXPECT_EQ(server->change(*player,
                             [&] {
                                 player->changeInfo().set_level(31);
                                 player->changeInfo().set_vip(4);
                                 player->add(GOLD, 150);
                                 return 0;
                             }),
              0);
    auto notification = client.take<msg::ClientNotification>();
    ASSERT_TRUE(notification);
    std::map<int64_t, msg::NotificationDelta> deltas;
    for (auto& delta : notification->notifications())
        deltas[delta.ident()] = delta;
    EXPECT_EQ(deltas[proto::PLAYER_CHANGED].flags(), "\x05"); // the first field and the third
    EXPECT_THAT(deltas[proto::PLAYER_CHANGED].data(), ElementsAre(31, 4));
    EXPECT_THAT(deltas[proto::ITEM_CHANGED].data(), ElementsAre(GOLD, player->amount(GOLD)));

    int64_t gold = player->amount(GOLD);
    EXPECT_EQ(server->change(*player,
                             [&] {
                                 player->add(GOLD, -100);
                                 return +proto::NOT_ENOUGH;
                             }),
              proto::NOT_ENOUGH);
    EXPECT_EQ(player->amount(GOLD), gold);
    client.step(10);
    EXPECT_TRUE(client.received.empty());
}

TEST_F(LocalServer, KeepsPlayersAcrossARestart)
{
    Client client(*server);
    client.create("小明");
    auto before = client.role();
    uint16_t port = server->port();
    server.reset();
    start(port);
    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "小明's token"), 0);
    EXPECT_EQ(again.role().SerializeAsString(), before.SerializeAsString());
}

/// The machine's clock was set back after the server's first start. Rankings divide by the server's age.
TEST_F(LocalServer, IsOpenForAtLeastADay)
{
    vz::Clock::get().setDeviceTime(START - vz::DAY);
    EXPECT_EQ(server->openDays(), 1);
}

/// Ids are counted up for players, comments and mails, and some day reach the range reserved for bots.
TEST_F(LocalServer, GivesNoPlayerTheIdOfABot)
{
    server->state.change<save::World>().set_last_id(server::Bots::FIRST_ID - 1);
    Client(*server).create("小明");
    auto player = server->playerOf("小明");
    EXPECT_EQ(server->player(player->info().id()), player);
    server->change(*player, [&] { return player->add(GOLD, 10), 0; });
    int64_t gold = player->amount(GOLD);
    server->step();
    server.reset();
    start();
    EXPECT_EQ(server->playerOf("小明")->amount(GOLD), gold);
}

/// Copies the files while the server runs, and starts a server from the copy.
TEST_F(LocalServer, KeepsConfirmedChangesWhenKilled)
{
    Client client(*server);
    client.create("小明");
    std::string at = save + "-killed";
    auto player = server->player(client.role().player().id());
    for (int time = 1; time <= 5; time++) {
        server->change(*player, [&] { return player->add(GOLD, 10), 0; });
        client.role();
        for (auto end : {"", "-wal"})
            std::filesystem::copy_file(save + end, at + end, std::filesystem::copy_options::overwrite_existing);
        Server next({.save = at, .seed = 7});
        ASSERT_TRUE(next.players().contains("小明"));
        EXPECT_EQ(next.players().at("小明")->amount(GOLD), player->amount(GOLD));
    }
    for (auto& file : server::WorldFile::files(at))
        std::filesystem::remove(file);
}

TEST_F(LocalServer, RefusesADamagedWorldAndNamesItsCopy)
{
    Client client(*server);
    client.create("小明");
    auto before = client.role();
    for (int seconds = 0; seconds < 300 && !std::filesystem::exists(save + ".copy"); seconds++) {
        vz::Clock::get().step(1);
        server->step();
    }
    Client(*server).create("小美");
    std::string journal = *vz::readFile(save + "-wal");
    server.reset();
    const std::pair<const char*, std::function<void(std::string&)>> DAMAGES[] = {
        {"truncated", [](auto& bytes) { bytes.resize(bytes.size() / 2); }},
        {"empty", [](auto& bytes) { bytes.clear(); }},
        {"a bit of the header", [](auto& bytes) { bytes[12] ^= 1; }},
        {"a bit of a player", [&](auto& bytes) { bytes[bytes.find(before.player().server_name())] ^= 16; }},
    };
    std::string whole = *vz::readFile(save);
    for (auto& [what, damage] : DAMAGES) {
        std::string bytes = whole;
        damage(bytes);
        vz::writeFile(save, bytes);
        try {
            start();
            ADD_FAILURE() << what;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), HasSubstr(save + ".copy is whole")) << what;
        }
        EXPECT_EQ(vz::readFile(save), bytes) << "the damaged file must be kept";
    }
    std::filesystem::rename(save + ".copy", save + "-kept");
    std::filesystem::create_directory(save + ".copy"); // exists, but isn't a readable file
    try {
        start();
        ADD_FAILURE();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), HasSubstr(save + ".copy can't be opened"));
    }
    std::filesystem::remove(save + ".copy");
    std::filesystem::rename(save + "-kept", save);
    vz::writeFile(save + "-wal", journal); // left by the damaged world
    start();
    Client again(*server);
    EXPECT_EQ(again.signIn("小美", "小美's token"), proto::NOCHARACTERFOUND) << "created after the copy was made";
    again.signIn("小明", "小明's token");
    EXPECT_EQ(again.role().player().guid(), before.player().guid());
}

TEST_F(LocalServer, RefusesTheWorldOfANewerServer)
{
    constexpr size_t FORMAT_VERSION = 60; // offset of SQLite's user_version
    Client(*server).create("小明");
    server.reset();
    std::string newer = *vz::readFile(save);
    newer[FORMAT_VERSION] = 1;
    newer.replace(newer.find("sum INTEGER"), 3, "new"); // its tables may have other columns
    vz::writeFile(save, newer);
    try {
        start();
        ADD_FAILURE();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), HasSubstr("Update this one"));
    }
    EXPECT_EQ(vz::readFile(save), newer);
}

TEST_F(LocalServer, AnswersUnknownMessages)
{
    Client client(*server);
    client.create("小明");
    std::string address = "\xfe\xff\xff\xff";
    client.link.send(address + std::string(2, '\0') + "words");
    std::optional<std::string> answer;
    for (int i = 0; i < 200 && !answer; i++) {
        client.link.step();
        server->step();
        answer = client.link.receive();
    }
    ASSERT_TRUE(answer && answer->starts_with(address));
    msg::MessageHead head;
    EXPECT_TRUE(head.ParseFromString(answer->substr(6)));
    EXPECT_EQ(head.status(), server::SERVER_TOO_OLD);
    EXPECT_EQ(client.role().player().level(), 1) << "the connection stays usable";
}

namespace {

/// A player's gold shows which state of the world was loaded.
struct SavedWorld : LocalServer
{
    void earn(int64_t gold)
    {
        auto player = server->playerOf("小明");
        server->change(*player, [&] { return player->add(GOLD, gold), 0; });
        server->step();
    }
    int64_t gold() { return server->playerOf("小明")->amount(GOLD); }
    /// Writes so much that SQLite starts its journal from the beginning.
    void writeMuch(const std::function<void()>& afterEach = [] {})
    {
        constexpr size_t SIZE = 1 << 20; // bytes
        for (char letter = 'a'; letter < 'm'; letter++) {
            auto player = server->playerOf("小明");
            server->change(*player, [&] { return player->changeInfo().set_phone(std::string(SIZE, letter)), 0; });
            earn(1);
            afterEach();
        }
    }
    /// Like `sqlite3 FILE ".backup COPY"`.
    void backUp(const std::string& copy)
    {
        sqlite3 *from = nullptr, *to = nullptr;
        sqlite3_open(save.c_str(), &from), sqlite3_open(copy.c_str(), &to);
        auto backup = sqlite3_backup_init(to, "main", from, "main");
        EXPECT_EQ(sqlite3_backup_step(backup, -1), SQLITE_DONE);
        sqlite3_backup_finish(backup);
        sqlite3_close(from), sqlite3_close(to);
    }
    /// Starts reading; SQLite can't restart the journal until this connection is closed.
    sqlite3* openReader()
    {
        sqlite3* reader = nullptr;
        sqlite3_open(save.c_str(), &reader);
        EXPECT_EQ(sqlite3_exec(reader, "BEGIN; SELECT count(*) FROM message", nullptr, nullptr, nullptr), SQLITE_OK);
        return reader;
    }
    void copyFile(const std::string& from, const std::string& to)
    {
        std::filesystem::copy_file(from, to, std::filesystem::copy_options::overwrite_existing);
    }
    SavedWorld() { Client(*server).create("小明"); }
};

}

/// The journal of a server that was killed lies beside the copy.
TEST_F(SavedWorld, StartsFromACopyBesideAnOldJournal)
{
    std::string copy = save + ".copy", journal = save + "-wal";
    const std::pair<const char*, std::function<void()>> COPIES[] = {
        {"the file of a stopped server", [&] { server.reset(), copyFile(save, copy), start(); }},
        {"a backup of the running server by SQLite", [&] { backUp(copy); }},
    };
    for (auto& [name, make] : COPIES) {
        earn(100);
        int64_t savedGold = gold();
        make();
        writeMuch();
        std::string oldJournal = *vz::readFile(journal);
        server.reset();
        copyFile(copy, save);
        vz::writeFile(journal, oldJournal);
        start();
        EXPECT_EQ(gold(), savedGold) << name;
    }
}

/// SQLite can't start its journal from the beginning while another process reads.
TEST_F(SavedWorld, StartsFromACopyThatWasMadeDuringARead)
{
    std::string copy = save + ".copy", journal = save + "-wal";
    sqlite3* reader = openReader();
    writeMuch();
    int64_t savedGold = gold();
    backUp(copy);
    earn(1);
    sqlite3_close(reader);
    earn(1); // writes the journal into the file
    earn(1);
    std::string oldJournal = *vz::readFile(journal);
    server.reset();
    copyFile(copy, save);
    vz::writeFile(journal, oldJournal);
    start();
    EXPECT_EQ(gold(), savedGold);
}

/// An operator goes back to one copy, and later to another: the journal of the first must not be applied to the second.
TEST_F(SavedWorld, IgnoresTheJournalOfAnotherCopy)
{
    std::string copy = save + ".copy", journal = save + "-wal";
    backUp(copy);
    std::string first = *vz::readFile(copy);
    writeMuch();
    int64_t savedGold = gold();
    backUp(copy);
    std::string second = *vz::readFile(copy);
    server.reset();
    vz::writeFile(save, first);
    start();
    std::vector<std::string> journals; // as a killed server may leave them
    writeMuch([&] { journals.push_back(*vz::readFile(journal)); });
    for (auto& oldJournal : journals) {
        server.reset();
        vz::writeFile(save, second);
        vz::writeFile(journal, oldJournal);
        start();
        EXPECT_EQ(gold(), savedGold);
    }
}

/// SQLite has then written part of the journal into the file; the rest must wait for the reader.
TEST_F(SavedWorld, LosesNothingWhenKilledWhileAnotherProcessReads)
{
    std::string journal = save + "-wal";
    earn(100);
    sqlite3* reader = openReader();
    writeMuch();
    int64_t now = gold();
    std::string file = *vz::readFile(save), rest = *vz::readFile(journal);
    sqlite3_close(reader);
    server.reset();
    vz::writeFile(save, file);
    vz::writeFile(journal, rest);
    start();
    EXPECT_EQ(gold(), now);
}

/// Power failed while the journal was written into the file, and left a partly written first sector.
TEST_F(SavedWorld, RestoresTheHeaderFromTheJournal)
{
    constexpr size_t SECTOR = 512;
    std::string journal = save + "-wal";
    earn(100);
    int64_t now = gold();
    std::string file = *vz::readFile(save), rest = *vz::readFile(journal);
    for (size_t from : {0, 60, 70}) {
        server.reset();
        vz::writeFile(save, std::string(file).replace(from, SECTOR - from, SECTOR - from, '\x81'));
        vz::writeFile(journal, rest);
        start();
        EXPECT_EQ(gold(), now) << from;
    }
}

/// The same while a server begins or ends: then a journal keeps what was in the file before.
TEST_F(SavedWorld, RestoresTheHeaderFromTheRollbackJournal)
{
    std::string journal = save + "-journal";
    earn(100);
    int64_t now = gold();
    server.reset();
    sqlite3* file = nullptr;
    sqlite3_open(save.c_str(), &file);
    constexpr const char* CHANGE =
        "PRAGMA cache_size = 1; BEGIN; PRAGMA application_id = 1; UPDATE message SET sum = 0";
    EXPECT_EQ(sqlite3_exec(file, CHANGE, nullptr, nullptr, nullptr), SQLITE_OK);
    std::string half = *vz::readFile(save), rest = *vz::readFile(journal);
    sqlite3_close(file);
    vz::writeFile(save, half.replace(0, 100, 100, '\x81'));
    vz::writeFile(journal, rest);
    start();
    EXPECT_EQ(gold(), now);
}

/// As on a busy server after some months without a restart.
TEST_F(SavedWorld, GoesOnSavingAfterTheLastNumber)
{
    server.reset();
    sqlite3* reader = nullptr; // as long as it has the file open, the server goes on with the number in it
    sqlite3_open(save.c_str(), &reader);
    constexpr const char* TEN_LEFT =
        "PRAGMA journal_mode = WAL; PRAGMA application_id = 2147483637; PRAGMA wal_checkpoint";
    EXPECT_EQ(sqlite3_exec(reader, TEN_LEFT, nullptr, nullptr, nullptr), SQLITE_OK);
    start();
    sqlite3_close(reader);
    for (int i = 0; i < 12; i++)
        earn(1);
    writeMuch();
    int64_t now = gold();
    server.reset();
    start();
    EXPECT_EQ(gold(), now);
}

TEST_F(SavedWorld, WritesTheWorldAgainWhenItsFilesAreDeleted)
{
    for (auto& file : server::WorldFile::files(save))
        std::filesystem::remove(file);
    earn(5);
    int64_t now = gold();
    server.reset();
    start();
    EXPECT_EQ(gold(), now);
}

/// An operator puts a copy in place without stopping the server first.
TEST_F(SavedWorld, KeepsACopyThatReplacesARunningWorld)
{
    std::string copy = save + ".copy";
    for (bool isMoved : {false, true}) {
        int64_t savedGold = gold();
        server.reset(), copyFile(save, copy), start();
        writeMuch();
        isMoved ? std::filesystem::rename(copy, save) : copyFile(copy, save);
        writeMuch();
        server.reset();
        start();
        EXPECT_EQ(gold(), savedGold) << isMoved;
    }
}

TEST_F(SavedWorld, LetsOtherToolsReadARunningWorld)
{
    earn(1);
    auto command =
        fmt::format("python3 -c \"import sqlite3; sqlite3.connect('{}').execute('SELECT * FROM player')\"", save);
    ASSERT_EQ(std::system(command.c_str()), 0);
    EXPECT_TRUE(std::filesystem::exists(save + "-wal")) << "the last process to close the database deletes the journal";
}

/// The journal file stays until the last process has closed the database; the world's file must be complete without it.
TEST_F(SavedWorld, CompletesItsFileWhenStoppedWhileAnotherToolReads)
{
    std::string copy = save + ".copy";
    earn(100);
    int64_t now = gold();
    sqlite3* reader = nullptr;
    sqlite3_open(save.c_str(), &reader);
    EXPECT_EQ(sqlite3_exec(reader, "SELECT count(*) FROM message", nullptr, nullptr, nullptr), SQLITE_OK);
    server.reset();
    copyFile(save, copy);
    sqlite3_close(reader);
    copyFile(copy, save);
    start();
    EXPECT_EQ(gold(), now);
}

TEST_F(SavedWorld, RefusesASecondServerThroughALink)
{
    std::string link = save + "-link";
    std::filesystem::create_symlink(save, link);
    EXPECT_THROW(Server({.save = link}), std::runtime_error);
    std::filesystem::remove(link);
}

TEST_F(LocalServer, MakesNoCopyWithoutFreeSpace)
{
    namespace fs = std::filesystem;
    std::string copy = save + ".copy", unfinished = copy + ".new";
    letPass(1);
    auto size = fs::file_size(save);
    fs::resize_file(save, fs::space(save).available); // a second file of this size doesn't fit on the disk
    letPass(120);
    EXPECT_FALSE(fs::exists(copy) || fs::exists(unfinished));
    fs::resize_file(save, size);
    auto copyBegins = [&] {
        for (int seconds = 0; seconds < 7300 && !fs::exists(unfinished); seconds++)
            letPass(1);
        return fs::exists(unfinished);
    };
    EXPECT_TRUE(copyBegins());
    server.reset();
    EXPECT_FALSE(fs::exists(unfinished)) << "an unfinished copy must be removed";

    start();
    EXPECT_TRUE(copyBegins());
    withLimit(RLIMIT_FSIZE, size / 2, [this] { letPass(100); });
    EXPECT_FALSE(fs::exists(copy) || fs::exists(unfinished));
}

TEST_F(LocalServer, ReportsAFullDiskNotADamagedWorld)
{
    server.reset();
    withLimit(RLIMIT_FSIZE, 0, [this] {
        try {
            start();
            ADD_FAILURE();
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), HasSubstr("untouched")) << "must not advise to replace the world";
        }
    });
    start();
}

/// The format from before the database: the whole world, followed by its changes.
TEST_F(LocalServer, ConvertsAWorldOfTheOldFormat)
{
    server.reset();
    removeFiles();
    auto part = [](const char* mark, const save::World& world) {
        auto bytes = world.SerializeAsString();
        return fmt::format("{}{:016x}{}{}", mark, bytes.size(), vz::md5(bytes), bytes);
    };
    auto add = [](auto& state, const google::protobuf::Message& message) {
        auto& record = *state.Add();
        record.set_type(message.GetTypeName());
        record.set_value(message.SerializeAsString());
    };
    save::World world, change;
    world.set_opened(START - 5 * vz::DAY);
    world.set_last_id(77);
    auto& old = *world.add_players();
    old.set_account("小明");
    msg::QueryMyselfRes role;
    role.mutable_player()->set_id(77);
    role.add_inventory()->set_entry(GOLD);
    add(*old.mutable_state(), role);
    role.mutable_inventory(0)->set_amount(500);
    auto& changed = *change.add_players();
    changed.set_account("小明");
    add(*changed.mutable_state(), role);
    change.set_last_id(78);
    save::Arena arena;
    (*arena.mutable_ranks())[1] = 77;
    add(*change.mutable_state(), arena);
    std::string bytes = part("\1world: ", world) + part("\1change:", change);
    vz::writeFile(save, bytes);
    for (int times = 0; times < 2; times++) {
        start();
        EXPECT_EQ(server->opened(), world.opened());
        ASSERT_TRUE(server->player(77));
        EXPECT_EQ(server->player(77)->amount(GOLD), 500);
        EXPECT_EQ(server->state.get<save::Arena>().ranks().at(1), 77);
        EXPECT_GT(server->newId(), 78);
        server.reset();
    }
    EXPECT_EQ(vz::readFile(save + ".old"), bytes);
    std::filesystem::remove(save + ".old");
}

TEST_F(LocalServer, CreatesANewWorldOnlyIfTheFileIsMissing)
{
    server.reset();
    removeFiles();
    std::filesystem::create_directories(save); // there, and yet nobody can read it
    EXPECT_THROW(start(), std::runtime_error);
    EXPECT_TRUE(std::filesystem::is_directory(save));
    std::filesystem::remove(save);
    vz::writeFile(save, "\1world: half of it");
    EXPECT_THROW(start(), std::runtime_error);
    EXPECT_TRUE(std::filesystem::exists(save)) << "the damaged file must be kept";
    removeFiles();
    start();
    EXPECT_THROW(Server({.save = save}), std::runtime_error) << "the world is in use";
}

TEST_F(LocalServer, SendsNoReplyUntilItCanSave)
{
    server.reset();
    std::string folder = save + "-folder";
    std::filesystem::remove_all(folder);
    server = std::make_unique<Server>(Server::Options{.save = folder + "/world", .seed = 7});
    Client client(*server);
    msg::GameplayReq login;
    login.mutable_login_info()->set_username("小明");
    login.mutable_login_info()->set_token("t");
    client.send(login);
    client.step(20);
    EXPECT_TRUE(client.received.empty());
    std::filesystem::create_directories(folder);
    vz::Clock::get().step(2);
    EXPECT_TRUE(client.take<msg::GameplayRes>()) << "must go on as soon as it can save";
    server.reset();
    std::filesystem::remove_all(folder);
}

TEST_F(LocalServer, RefusesConnectionsWhenFull)
{
    server.reset();
    constexpr rlim_t CONNECTIONS = 13, OTHER_FILES = 200; // which the server reserves
    withLimit(RLIMIT_NOFILE, CONNECTIONS + OTHER_FILES, [this] { start(); });
    Client player(*server);
    player.create("小明");
    std::vector<std::unique_ptr<Client>> idle;
    for (int i = 0; i < 20; i++)
        idle.push_back(std::make_unique<Client>(*server));
    player.step();
    EXPECT_EQ(player.role().player().level(), 1);
    EXPECT_EQ(idle[0]->take<msg::DisconnectNotify>()->reason(), proto::MAINTENANCE);
    Client next(*server);
    EXPECT_EQ(next.create("小美"), 0) << "idle connections must give way";

    std::vector<std::unique_ptr<Client>> others;
    for (int i = 0; i < 10; i++) {
        others.push_back(std::make_unique<Client>(*server));
        EXPECT_EQ(others.back()->create(std::to_string(i)), 0);
    }
    Client late(*server);
    EXPECT_EQ(late.take<msg::DisconnectNotify>()->reason(), proto::MAINTENANCE)
        << "connections of players must not give way";

    // Connections without a sign-in are closed after a while.
    others.clear();
    player.step();
    Client silent(*server);
    silent.step();
    for (int i = 0; i < 3; i++)
        vz::Clock::get().step(30), player.step(2);
    silent.step(5);
    EXPECT_EQ(silent.link.state(), vz::TcpConnection::State::Closed);
}

/// A client with a small receive buffer, and the server's end of its connection.
struct SlowClient
{
    vz::TcpServer listener{0};
    int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    std::unique_ptr<server::Connection> connection;

    SlowClient()
    {
        int size = 4096;
        setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &size, sizeof size);
        sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(listener.port()), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        EXPECT_EQ(connect(socket, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
        connection = std::make_unique<server::Connection>(listener.accept(), nullptr);
        connection->markSignedIn();
        connection->send(std::string(1 << 20, '.'));
        connection->send("last message");
        connection->close();
    }
    ~SlowClient() { close(socket); }
    void step()
    {
        connection->readSocket();
        connection->writeSocket();
    }
};

TEST(SlowClients, SendsEverythingToASlowClientBeforeClosing)
{
    SlowClient client;
    std::string received;
    char bytes[4096];
    for (ssize_t count = -1; count != 0;) {
        client.step();
        ASSERT_FALSE(client.connection->isOver()) << received.size();
        send(client.socket, "...", 3, MSG_NOSIGNAL);
        count = recv(client.socket, bytes, sizeof bytes, MSG_DONTWAIT);
        ASSERT_TRUE(count >= 0 || errno == EAGAIN) << strerror(errno);
        received.append(bytes, static_cast<size_t>(std::max<ssize_t>(count, 0)));
    }
    EXPECT_THAT(received, testing::EndsWith("last message"));
    shutdown(client.socket, SHUT_WR);
    for (int i = 0; i < 1000 && !client.connection->isOver(); i++)
        client.step();
    EXPECT_TRUE(client.connection->isOver());
}

TEST(SlowClients, ClosesWhenTheClientDoesNotRead)
{
    SlowClient client;
    for (int seconds : {1, 28, 2}) {
        client.step();
        EXPECT_FALSE(client.connection->isOver());
        vz::Clock::get().step(seconds);
    }
    client.step();
    EXPECT_TRUE(client.connection->isOver());
}

TEST_F(LocalServer, LimitsConnectionsAndAccountsPerAddress)
{
    server.reset();
    server =
        std::make_unique<Server>(Server::Options{.save = save, .perAddress = {.connections = 2, .newAccounts = 1}});
    Client player(*server), another(*server);
    EXPECT_EQ(player.create("小明"), 0);
    EXPECT_EQ(another.create("小美"), proto::LIMIT_REACHED) << "one new account a minute";
    EXPECT_EQ(Client(*server).take<msg::DisconnectNotify>()->reason(), proto::MAINTENANCE) << "two connections at once";
    vz::Clock::get().step(60);
    EXPECT_EQ(another.create("小美"), 0);
    another.link.close("");
    player.step();
    EXPECT_EQ(Client(*server).create("小明"), 0);
}

/// An account is deleted after a week without a visit when its player has won no more than one stage.
TEST_F(LocalServer, DeletesUnusedAccounts)
{
    std::vector<int64_t> ids;
    for (auto name : {"小明", "小美", "阿強"}) {
        Client player(*server);
        ASSERT_EQ(player.create(name), 0);
        ids.push_back(player.role().player().id());
    }
    for (int star : {1, 3})
        server->playerOf("小美")->state.change<msg::QueryMyselfStageRes>().add_stages()->set_star(star);
    auto signIn = [&](const std::string& name) { return Client(*server).signIn(name, name + "'s token"); };
    server::sayTo(*server->playerOf("小明"), *server->playerOf("阿強"), server::lineOf("有人嗎"));
    for (int day = 0; day < 8; day++) {
        server->setTime(server->now() + vz::DAY);
        for (int i = 0; i < 5; i++)
            server->step(), vz::Clock::get().step(1);
        EXPECT_EQ(signIn("阿強"), 0) << "signs in every day";
        bool isKept = server->world.query("SELECT count(*) FROM player WHERE id = ?", {ids[0]})[0] == 1;
        EXPECT_EQ(isKept, day < 7) << "who comes every Saturday finds his account";
    }
    EXPECT_EQ(signIn("小明"), proto::NOCHARACTERFOUND);
    EXPECT_EQ(signIn("小美"), 0);
    Client asker(*server);
    asker.signIn("阿強", "阿強's token");
    EXPECT_EQ(asker.ask<msg::FriendListRes>(msg::FriendListReq()).recents_size(), 0);
    EXPECT_THAT(server::partnersOf(*server->playerOf("阿強")), IsEmpty()) << "a red dot would stay for an unread line";
    for (std::string records : {"player WHERE id", "message WHERE owner", "measure WHERE player"})
        EXPECT_EQ(server->world.query("SELECT count(*) FROM " + records + " = ?", {ids[0]})[0], 0) << records;
    Client player(*server);
    EXPECT_EQ(player.create("小明"), 0);
    EXPECT_GT(player.role().player().id(), ids.back());
}

/// After an hour without use, a player is unloaded, and read from the world file when needed again.
TEST_F(LocalServer, LoadsAbsentPlayersAgain)
{
    Client client(*server);
    client.create("小明");
    server->cut();
    server->step();
    auto player = server->playerOf("小明");
    auto role = player->state.get<msg::QueryMyselfRes>();
    role.mutable_player()->set_level(7);
    server->world.write(player->state.owner, role.GetTypeName(), role.SerializeAsString());
    EXPECT_EQ(player->level(), 1);
    for (int hour = 0; hour < 3; hour++)
        vz::Clock::get().step(3600), server->step();
    EXPECT_EQ(player->level(), 7);
}

TEST_F(LocalServer, AnswersWebRequestsDespiteIdleConnections)
{
    std::string port = vz::split(server->httpAddress(), ":")[2];
    port.pop_back();
    std::vector<std::unique_ptr<vz::TcpConnection>> idle;
    auto connect = [&] {
        idle.push_back(std::make_unique<vz::TcpConnection>("127.0.0.1", port));
        idle.back()->step();
    };
    server->step(); // sanitizers open a file when they first see a type
    connect();
    withLimit(RLIMIT_NOFILE, 3, [this] { server->step(); }); // none is left for the first connection
    for (int i = 0; i < 100; i++)
        connect(), server->step();
    EXPECT_EQ(fetch("server/").status, 200);
}

TEST_F(LocalServer, LogsNothingThatStrangersPost)
{
    std::string logged;
    vz::onLog([&](auto, auto line) { logged += line; });
    EXPECT_EQ(fetch("getRoles/", "no JSON").status, 200);
    vz::onLog({});
    EXPECT_THAT(logged, Not(HasSubstr("JSON")));
}

/// Without these columns the server can neither match opponents nor check tickets.
TEST_F(LocalServer, KeepsServingWhileOnePartFails)
{
    int faults = 0;
    vz::onLog([&](auto, auto line) { faults += line.starts_with(server::FAULT); });
    auto rename = [this](const std::string& from, const std::string& to) {
        server->world.query("ALTER TABLE player RENAME COLUMN " + from + " TO " + to);
    };
    letPass(1);
    rename("level", "height"), rename("token", "secret");
    constexpr int MINUTES = 10;
    letPass(MINUTES * 60);
    EXPECT_GT(faults, MINUTES / 2);
    EXPECT_LE(faults, MINUTES + 1) << "must not fill the log";
    EXPECT_EQ(fetch("issue/my.php?user_id=5").status, 500);
    EXPECT_EQ(fetch("server/").status, 200);
    rename("height", "level"), rename("secret", "token");
    EXPECT_EQ(Client(*server).create("小明"), 0);
    vz::onLog({});
}

TEST_F(LocalServer, DropsUnknownFields)
{
    Client client(*server);
    client.create("小明");
    msg::TalkReq talk;
    talk.set_scene(server::WORLD);
    auto& line = *talk.add_messages() = server::lineOf("嗨");
    line.GetReflection()->MutableUnknownFields(&line)->AddLengthDelimited(1000, "unknown text");
    client.ask<msg::TalkRes>(talk);
    msg::TalkFetchReq fetch;
    fetch.set_scene(server::WORLD);
    auto reply = client.ask<msg::TalkFetchRes>(fetch);
    ASSERT_FALSE(reply.messages().empty());
    EXPECT_THAT(reply.SerializeAsString(), Not(HasSubstr("unknown text")));
}

TEST_F(LocalServer, MakesRandomNumbersUnpredictable)
{
    Server server;
    auto copy = server.random; // an attacker could compute the state from the random numbers of many fights
    server.step();
    EXPECT_NE(copy.between(0, INT64_MAX), server.random.between(0, INT64_MAX));
}

TEST_F(LocalServer, AnswersOthersDuringAFlood)
{
    Client flood(*server), other(*server);
    flood.create("小華");
    other.create("小明");
    for (int i = 0; i < 3000; i++)
        flood.send(msg::QueryMyselfReq());
    other.send(msg::QueryMyselfReq());
    other.step(5);
    EXPECT_FALSE(other.received.empty());
}

/// Each empty part takes two bytes, but as much time to read as a full one.
TEST_F(LocalServer, IsNotHeldUpByLongPackets)
{
    constexpr int PARTS = 8000, MANY = 10;
    msg::StageCompletedReq request;
    for (int i = 0; i < PARTS; i++)
        request.add_results();
    std::vector<std::unique_ptr<Client>> strangers;
    for (int i = 0; i < MANY; i++) {
        strangers.emplace_back(std::make_unique<Client>(*server))->send(request);
        strangers.back()->link.step();
    }
    strangers.back()->step(1);
    auto answered = std::ranges::count_if(strangers, [](auto& client) {
        client->link.step();
        return client->link.receive() || !client->received.empty();
    });
    EXPECT_LT(answered, MANY / 2) << "in a single step";

    Client player(*server);
    player.create("小明");
    for (int i = 0; i < MANY * PARTS; i++)
        request.add_results();
    player.send(request);
    player.step();
    EXPECT_EQ(player.link.state(), vz::TcpConnection::State::Closed);
}

TEST_F(LocalServer, NotifiesAtMidnight)
{
    Client client(*server);
    client.create("小明");
    client.role();
    server->setTime(vz::startOfDay(server->now()) + vz::DAY - 1);
    client.step(10);
    EXPECT_TRUE(client.received.empty());
    vz::Clock::get().step(1);
    EXPECT_TRUE(client.take<msg::MyselfZeroNotify>());
    EXPECT_EQ(client.role().server_open_days(), 2);
}

TEST_F(LocalServer, SimulatesFaults)
{
    Client client(*server);
    client.create("小明");
    server->refuseNext(proto::NOT_YET);
    int status = 0;
    client.ask<msg::QueryMyselfRes>(msg::QueryMyselfReq(), &status);
    EXPECT_EQ(status, proto::NOT_YET);

    server->delay(2);
    client.send(msg::QueryMyselfReq());
    client.step(50);
    EXPECT_TRUE(client.received.empty());
    vz::Clock::get().step(2);
    EXPECT_TRUE(client.take<msg::QueryMyselfRes>());
    server->delay(0);

    server->cut();
    client.step(10);
    EXPECT_EQ(client.link.state(), vz::TcpConnection::State::Closed);
    server->refuseConnections(true);
    Client refused(*server);
    refused.step(20);
    EXPECT_EQ(refused.link.state(), vz::TcpConnection::State::Closed);
}

TEST_F(LocalServer, RepeatsNotificationsLostWithTheConnection)
{
    auto client = std::make_unique<Client>(*server);
    client->create("小明");
    auto player = server->player(client->role().player().id());
    msg::BuyGoldReq buy;
    buy.set_num(1);
    client->send(buy);
    waitForDelivery();
    for (int i = 0; i < 5; i++)
        server->step();
    EXPECT_EQ(player->daily().buy_gold_times(), 1);
    server->cut();
    client.reset(); // without reading the reply

    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "小明's token"), 0);
    bool isRepeated = false;
    while (auto notification = again.take<msg::ClientNotification>())
        for (auto& delta : notification->notifications())
            isRepeated |= delta.ident() == proto::DAILY_STATS_CHANGE;
    EXPECT_TRUE(isRepeated);
}

/// Other players' requests change an absent player for months.
TEST_F(LocalServer, MergesNotificationsForAbsentPlayers)
{
    auto client = std::make_unique<Client>(*server);
    client->create("小明");
    auto player = server->player(client->role().player().id());
    client.reset();
    for (int day = 1; day <= 9; day++) {
        vz::Clock::get().setDeviceTime(START + day * vz::DAY);
        for (int i = 0; i < 5; i++)
            server->step();
        server->change(*player, [&] { return player->add(GOLD, 10), 0; });
    }
    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "小明's token"), 0);
    int count = 0;
    while (auto notification = again.take<msg::ClientNotification>())
        count += std::ranges::count(notification->notifications(), proto::ITEM_CHANGED, &msg::NotificationDelta::ident);
    EXPECT_EQ(count, 1);
}

// --- requests of a player

namespace {

struct PlayerRequests : LocalServer
{
    Client client{*server};
    std::shared_ptr<server::Player> player;

    PlayerRequests()
    {
        client.create("小明");
        player = server->player(client.role().player().id());
    }
    /// Sends a request and returns the reply's status, 0 for success.
    template<class Reply>
    int status(const google::protobuf::Message& request)
    {
        int status = -1;
        client.ask<Reply>(request, &status);
        return status;
    }
    /// Simulates the fight of a stage and reports its result, or with `cheats` always a victory.
    template<class ChallengeReq = msg::StageChallengeReq, class ChallengeRes = msg::StageChallengeRes,
             class CompletedReq = msg::StageCompletedReq, class CompletedRes = msg::StageCompletedRes>
    CompletedRes fight(int64_t stage, bool cheats = false)
    {
        ChallengeReq challenge;
        challenge.set_stage_entry(stage);
        auto reply = client.ask<ChallengeRes>(challenge);
        server::Results played;
        played.Add();
        played = server::recomputeFight(reply.fight_arg(), played);
        EXPECT_EQ(played.size(), 1);
        if (cheats && !played.empty()) {
            played[0].set_result(FIGHT_WIN);
            played[0].set_star(3);
        }
        CompletedReq end;
        end.set_stage_entry(stage);
        end.set_fight_result(cheats);
        *end.mutable_results() = played;
        return client.ask<CompletedRes>(end);
    }
    int64_t power() { return player->hero(HERO)->ability(); }
};

}

TEST_F(PlayerRequests, ImprovesHeroes)
{
    auto& hero = *player->hero(HERO);
    EXPECT_EQ(server::attribute(hero, logic::UNIT_ATTR_ATTACK), 1000 + 50 + 16); // grade, level and weapon
    EXPECT_EQ(server::attribute(hero, logic::UNIT_ATTR_MAX_HP), 5350);
    EXPECT_EQ(hero.ability(), 5350 / 10 + 1066 + 320); // life, attack and defence
    EXPECT_EQ(client.role().player().ability(), hero.ability());

    msg::HeroUpLevelReq levelUp;
    levelUp.set_hero_entry(HERO);
    levelUp.set_item(POTION);
    levelUp.set_amount(10);
    EXPECT_EQ(status<msg::HeroUpLevelRes>(levelUp), proto::NOT_ENOUGH);
    player->add(POTION, 10);
    EXPECT_EQ(status<msg::HeroUpLevelRes>(levelUp), 0);
    EXPECT_EQ(player->hero(HERO)->level(), 3) << "limited by the player's level";
    EXPECT_EQ(player->amount(POTION), 6) << "uses only as many potions as needed";
    EXPECT_EQ(status<msg::HeroUpLevelRes>(levelUp), proto::NOT_ENOUGH);

    msg::HeroUpgradeReq upgrade;
    upgrade.set_hero_entry(HERO);
    EXPECT_EQ(status<msg::HeroUpgradeRes>(upgrade), proto::NOT_ENOUGH);
    player->add(20, 5);
    client.received.clear();
    int64_t before = power();
    EXPECT_EQ(status<msg::HeroUpgradeRes>(upgrade), 0);
    EXPECT_GT(power(), before);
    auto notification = client.take<msg::ClientNotification>();
    ASSERT_TRUE(notification);
    EXPECT_EQ(notification->notifications(0).ident(), proto::HERO_CHANGED);
    EXPECT_EQ(notification->notifications(0).refer(), HERO);
    EXPECT_EQ(status<msg::HeroUpgradeRes>(upgrade), proto::ALREADY_DONE);

    msg::HeroEquipUpLevelReq strengthen;
    strengthen.set_hero_entry(HERO);
    strengthen.set_position(0);
    strengthen.set_level(5);
    player->add(GOLD, 52 - player->amount(GOLD));
    auto reply = client.ask<msg::HeroEquipUpLevelRes>(strengthen);
    EXPECT_EQ(reply.level_add(), 5) << "always the lowest piece, as long as the gold suffices";
    EXPECT_EQ(player->hero(HERO)->equips(0).level(), 2);
    EXPECT_EQ(player->hero(HERO)->equips(3).level(), 1);
}

/// An empty name must not match ranks without a player.
TEST_F(PlayerRequests, RefusesWorshipWithoutAName)
{
    EXPECT_EQ(status<msg::ArenaWorshipRes>(msg::ArenaWorshipReq()), proto::NOT_FOUND);
}

TEST_F(PlayerRequests, LimitsAmountsAndStoresNothingForQueries)
{
    auto savedSize = [&] {
        save::World all;
        player->state.write(all.mutable_state());
        server->state.write(all.mutable_state());
        return all.ByteSizeLong();
    };
    client.ask<msg::ArenaEnterRes>(msg::ArenaEnterReq());
    msg::ArenaBuyTimesReq buy;
    msg::QueryLineupMoreReq lineups;
    for (int64_t entry = 0; entry < 900; entry++)
        lineups.add_entrys(entry);
    msg::TalkFetchReq talk;
    talk.set_scene(std::string(10000, 'x'));
    size_t before = savedSize();
    for (int64_t amount : {int64_t{-1}, int64_t{1'000'000'000}, INT64_MAX - 1, INT64_MAX}) {
        buy.set_amount(amount);
        EXPECT_GT(status<msg::ArenaBuyTimesRes>(buy), 0) << amount;
    }
    status<msg::QueryLineupMoreRes>(lineups);
    status<msg::TalkFetchRes>(talk);
    EXPECT_LT(savedSize(), before + 500);
}

/// The prizes of a box of the wheel are missing in the tables.
TEST_F(PlayerRequests, RefusesOnlyTheRequestThatHitsAFaultyTable)
{
    EXPECT_EQ(status<msg::LuckyTurntableQueryRes>(msg::LuckyTurntableQueryReq()), proto::NOT_HERE);
    EXPECT_EQ(status<msg::QueryMyselfRes>(msg::QueryMyselfReq()), 0);
}

TEST_F(PlayerRequests, UndoesChangesAfterAnError)
{
    int64_t gold = player->amount(GOLD), diamonds = player->amount(DIAMONDS);
    server->change(*player, [&] {
        player->add(GOLD, 7);
        return server::attempt("a test", 0,
                               [&]() -> int {
                                   player->add(DIAMONDS, 7);
                                   throw std::runtime_error("an error");
                               })
                   ? 0
                   : -1;
    });
    EXPECT_EQ(player->amount(GOLD), gold + 7);
    EXPECT_EQ(player->amount(DIAMONDS), diamonds);
    for (bool fails : {false, true})
        server::attempt("a test", 0, [&]() -> int {
            {
                server::Transaction::Pause pause;
                player->add(DIAMONDS, 1);
                if (fails)
                    throw std::runtime_error("an error during the pause");
            }
            player->add(GOLD, 1);
            throw std::runtime_error("an error after the pause");
        });
    EXPECT_EQ(player->amount(GOLD), gold + 7);
    EXPECT_EQ(player->amount(DIAMONDS), diamonds + 1);
}

TEST_F(PlayerRequests, KeepsOtherReportsDespiteManyFriendlyFights)
{
    msg::FightArg fight;
    fight.add_defenders();
    auto keepReports = [&](int64_t type, int times) {
        server::Results results;
        results.Add();
        fight.set_fight_type(type);
        for (; times > 0; times--)
            server::keepReport(*server, fight, results);
        return results[0].reporter_id();
    };
    auto attack = keepReports(FIGHT_TYPE_ARENA, 1), first = keepReports(FIGHT_TYPE_PK, 1),
         last = keepReports(FIGHT_TYPE_PK, 500);
    EXPECT_TRUE(server::hasReport(*server, attack));
    EXPECT_TRUE(server::hasReport(*server, last));
    EXPECT_FALSE(server::hasReport(*server, first));

    msg::FightReporterReq watch;
    watch.add_reporter_ids(attack);
    EXPECT_EQ(status<msg::FightReporterRes>(watch), 0);
    watch.add_reporter_ids(attack);
    EXPECT_GT(status<msg::FightReporterRes>(watch), 0) << "this fight has one wave";
    watch.set_reporter_ids(0, first);
    EXPECT_GT(status<msg::FightReporterRes>(watch), 0) << "a part of a fight";
}

/// Formerly all channels and all topics were saved in one message each.
TEST_F(PlayerRequests, ReadsChatsAndCommentsOfOlderWorlds)
{
    const std::string topic = TOPIC_PREFIX_HERO + std::to_string(HERO);
    auto line = server::lineOf("早安");
    (*server->state.change<save::Talks>().mutable_channels())["world"].add_lines()->Swap(&line);
    (*server->state.change<save::Topics>().mutable_topics())[topic].add_comments()->set_content("好用");
    line = server::lineOf("你在嗎");
    line.set_created(1);
    (*player->state.change<save::PrivateTalks>().mutable_partners())[7].add_lines()->Swap(&line);
    for (auto [scene, words] : {std::pair("world", "早安"), {"player", "你在嗎"}}) {
        msg::TalkFetchReq fetch;
        fetch.set_scene(scene);
        fetch.set_sender_id(7);
        auto reply = client.ask<msg::TalkFetchRes>(fetch);
        ASSERT_FALSE(reply.messages().empty()) << scene;
        EXPECT_EQ(reply.messages(0).args(0), words);
    }
    msg::TopicQueryCommentReq query;
    query.set_topic_key(topic);
    auto comments = client.ask<msg::TopicQueryCommentRes>(query);
    ASSERT_EQ(comments.comments_size(), 1);
    EXPECT_EQ(comments.comments(0).content(), "好用");
}

/// A terminal may send bytes that aren't UTF-8.
TEST_F(PlayerRequests, ReplacesInvalidBytesOfOperators)
{
    client.received.clear();
    server::runCommand(*server, "say \xa4\xbd好");
    auto reply = client.take<msg::TalkNotify>();
    ASSERT_TRUE(reply);
    EXPECT_EQ(reply->messages(0).args(0), "??好");
}

TEST_F(PlayerRequests, ShowsEachPostToOperatorsInOneLine)
{
    fetch(fmt::format("issue/report.php?user_id={}&ticket={}&content=好%1b[2J%0a9+壞%c2%9b", player->state.owner,
                      player->ticket));
    EXPECT_THAT(server::runCommand(*server, "posts"), EndsWith("(suggestion): 好 [2J 9 壞 \n"));
}

TEST_F(PlayerRequests, AcceptsOnlyFewSmallPictures)
{
    auto upload = [&](const std::string& bytes) {
        auto path = fmt::format("issue/upload_img.php?user_id={}&ticket={}", player->state.owner, player->ticket);
        return vz::numberIn(vz::readJson(fetch(path, "--x\n\n" + bytes + "\n--x--\n").body), "status");
    };
    auto png = [](char high) {
        constexpr std::string_view HEAD("\x89PNG\r\n\x1a\n\0\0\0\xdIHDR\0\0\0\0\0\0\0\1", 24);
        std::string picture(100, 'x');
        std::ranges::copy(HEAD, picture.begin());
        picture[18] = high; // high byte of its width
        return picture;
    };
    EXPECT_EQ(upload(png(1)), 1);
    EXPECT_EQ(upload(png(0x40)), 0) << "16,384 pixels wide";
    EXPECT_EQ(upload(std::string(100, 'x')), 0);
    int accepted = 0;
    for (char width = 2; width < 30; width++)
        accepted += static_cast<int>(upload(png(width)));
    EXPECT_LT(accepted, 10) << "one player must not displace the others' pictures";
}

TEST_F(PlayerRequests, GivesPrizesForWonStages)
{
    int64_t energy = player->amount(ENERGY), potions = player->amount(POTION), diamonds = player->amount(DIAMONDS);
    auto end = fight(FIRST_STAGE);
    ASSERT_EQ(end.results_size(), 1);
    EXPECT_EQ(end.results(0).result(), FIGHT_WIN);
    EXPECT_EQ(end.add_xp(), 25);
    EXPECT_EQ(player->level(), 2);
    EXPECT_EQ(player->amount(ENERGY), energy - 6 + 5) << "the stage costs 6, the new level brings 5";
    EXPECT_EQ(player->amount(POTION), potions + 2);
    EXPECT_EQ(player->amount(DIAMONDS), diamonds + 30);
    EXPECT_EQ(player->stats().last_stage_entry(), SECOND_STAGE);

    // The reply may get lost: the repeated request gets the same reply and no second prize.
    msg::StageCompletedReq again;
    again.set_stage_entry(FIRST_STAGE);
    EXPECT_EQ(client.ask<msg::StageCompletedRes>(again).SerializeAsString(), end.SerializeAsString());
    EXPECT_EQ(player->amount(POTION), potions + 2);

    // Starting a stage again must not change the drop.
    std::set<std::string> replies;
    msg::StageChallengeReq next;
    next.set_stage_entry(SECOND_STAGE);
    for (int times = 0; times < 10; times++) {
        auto reply = client.ask<msg::StageChallengeRes>(next);
        reply.clear_fight_arg();
        replies.insert(reply.SerializeAsString());
    }
    EXPECT_EQ(replies.size(), 1u);

    // A false victory brings nothing.
    end = fight(SECOND_STAGE, /*cheats=*/true);
    ASSERT_EQ(end.results_size(), 1);
    EXPECT_EQ(end.results(0).result(), FIGHT_FAIL);
    EXPECT_EQ(player->amount(POTION), potions + 2);

    msg::StageCleanReq sweep;
    sweep.set_stage_entry(FIRST_STAGE);
    sweep.set_clean_num(2);
    EXPECT_EQ(status<msg::StageCleanRes>(sweep), proto::LIMIT_REACHED);
    sweep.set_clean_num(1);
    EXPECT_EQ(status<msg::StageCleanRes>(sweep), 0);
    EXPECT_EQ(player->amount(POTION), potions + 4);

    msg::StageChapterRewardReq box;
    box.set_chapter_entry(10000);
    EXPECT_EQ(status<msg::StageChapterRewardRes>(box), 0);
    EXPECT_TRUE(client.take<msg::HeroGetNotify>()) << "the box contains a hero";
    EXPECT_TRUE(player->hero(OTHER_HERO));
    EXPECT_EQ(status<msg::StageChapterRewardRes>(box), proto::ALREADY_DONE);
    box.set_award_idx(-1);
    EXPECT_EQ(status<msg::StageChapterRewardRes>(box), proto::NOT_FOUND);
}

TEST_F(PlayerRequests, TakesNoChallengeForTheFirstWinOfADailyStage)
{
    auto fightDaily = [&](int64_t stage) {
        return fight<msg::DailyStageChallengeReq, msg::DailyStageChallengeRes, msg::DailyStageCompletedReq,
                     msg::DailyStageCompletedRes>(stage);
    };
    auto challengesLeft = [&] {
        return player->state.get<msg::QueryMyselfStageRes>().daily_chapter(0).challenge_cnt();
    };
    msg::DailyStageChallengeReq tooEarly;
    tooEarly.set_stage_entry(1002);
    EXPECT_EQ(status<msg::DailyStageChallengeRes>(tooEarly), proto::NOT_YET);

    EXPECT_TRUE(fightDaily(1001).fight_result());
    EXPECT_EQ(challengesLeft(), 2);
    EXPECT_TRUE(fightDaily(1001).fight_result());
    EXPECT_TRUE(fightDaily(1001).fight_result());
    EXPECT_EQ(challengesLeft(), 0);
    EXPECT_TRUE(fightDaily(1002).fight_result()) << "a first win, too";
    EXPECT_EQ(status<msg::DailyStageChallengeRes>(tooEarly), proto::LIMIT_REACHED);
}

TEST_F(PlayerRequests, GivesThePrizesOfATaskOnce)
{
    msg::TaskGetAwardReq claim;
    claim.set_task_entry(1);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_YET);
    fight(FIRST_STAGE);
    int64_t potions = player->amount(POTION);
    auto prize = client.ask<msg::TaskGetAwardRes>(claim);
    EXPECT_EQ(prize.prizes(0).refer(), POTION);
    EXPECT_EQ(prize.player_xp(), 10);
    EXPECT_EQ(player->amount(POTION), potions + 2);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::ALREADY_DONE);

    msg::TaskScoreAwardReq box;
    EXPECT_EQ(status<msg::TaskScoreAwardRes>(box), 0);
    EXPECT_EQ(status<msg::TaskScoreAwardRes>(box), proto::ALREADY_DONE);
    box.set_index(1);
    EXPECT_EQ(status<msg::TaskScoreAwardRes>(box), proto::NOT_YET);

    // Level 2 completes the first task of a chain. The second appears when the prize is taken.
    claim.set_task_entry(1002);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_FOUND);
    client.ask<msg::TaskGetAwardAllRes>(msg::TaskGetAwardAllReq()); // takes only the prizes of daily tasks
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_FOUND);
    claim.set_task_entry(1001);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), 0);
    claim.set_task_entry(1002);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_YET);

    server->setTime(server->now() + vz::DAY);
    client.step(3);
    claim.set_task_entry(1);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_YET) << "daily tasks begin anew";
    EXPECT_EQ(player->daily().task_score(), 0);
}

TEST_F(PlayerRequests, SellsComposesAndUsesOnlyOwnedItems)
{
    constexpr int64_t PIECE = 40101, WHOLE = 40102; // made of four pieces
    constexpr int64_t HERO_BOX = 200001;
    player->add(POTION, 3);
    int64_t gold = player->amount(GOLD);
    msg::InventorySellReq sell;
    sell.set_entry(POTION);
    for (auto [amount, expected] : std::vector<std::pair<int64_t, int>>{{4, proto::NOT_ENOUGH},
                                                                        {-5, proto::NOT_FOUND},
                                                                        {0, proto::NOT_FOUND},
                                                                        {INT64_MAX, proto::NOT_FOUND},
                                                                        {2, 0}}) {
        sell.set_amount(amount);
        EXPECT_EQ(status<msg::InventorySellRes>(sell), expected) << amount;
    }
    EXPECT_EQ(player->amount(GOLD), gold + 200);
    EXPECT_EQ(player->amount(POTION), 1);

    msg::InventoryComposeReq compose;
    compose.set_item(WHOLE);
    compose.set_amount(2);
    player->add(PIECE, 7);
    EXPECT_EQ(status<msg::InventoryComposeRes>(compose), proto::NOT_ENOUGH);
    player->add(PIECE, 1);
    EXPECT_EQ(status<msg::InventoryComposeRes>(compose), 0);
    EXPECT_EQ(player->amount(WHOLE), 2);

    player->add(HERO_BOX, 2);
    msg::InventoryUseReq use;
    use.set_entry(HERO_BOX);
    use.set_amount(2);
    EXPECT_EQ(status<msg::InventoryUseRes>(use), 0);
    EXPECT_TRUE(player->hero(OTHER_HERO));
    EXPECT_EQ(player->amount(OTHER_HERO), 30) << "a second copy of a hero becomes fragments";
}

TEST_F(PlayerRequests, EquipsAndUpgradesArtifacts)
{
    for (int64_t entry : {901, 902, 903, 902})
        player->give(TYPE_ARTIFACT, entry, 1);
    std::vector<int64_t> ids;
    for (auto& artifact : player->state.get<msg::QueryMyselfHeroRes>().artifacts())
        ids.push_back(artifact.id());
    int64_t before = player->hero(HERO)->ability();

    msg::ArtifactSetReq equip;
    equip.set_hero_entry(HERO);
    for (auto [which, position, expected] : std::vector<std::tuple<size_t, int64_t, int>>{
             {0, 0, 0}, {1, 1, proto::NOT_YET}, {2, 1, 0}, {1, 2, proto::NOT_FOUND}}) {
        equip.set_id(ids[which]);
        equip.set_position(position);
        EXPECT_EQ(status<msg::ArtifactSetRes>(equip), expected) << which << " at " << position;
    }
    int64_t equipped = player->hero(HERO)->ability();
    EXPECT_GT(equipped, before);

    msg::ArtifactUpgradeReq upgrade;
    upgrade.set_id(ids[0]);
    upgrade.add_exp_ids(ids[2]);
    EXPECT_EQ(status<msg::ArtifactUpgradeRes>(upgrade), proto::NOT_FOUND) << "a hero wears that artifact";
    upgrade.set_exp_ids(0, ids[1]);
    upgrade.add_exp_ids(ids[1]);
    EXPECT_EQ(status<msg::ArtifactUpgradeRes>(upgrade), proto::NOT_FOUND) << "the same artifact twice";
    upgrade.set_exp_ids(1, ids[3]);
    int64_t gold = player->amount(GOLD);
    EXPECT_EQ(status<msg::ArtifactUpgradeRes>(upgrade), 0);
    EXPECT_EQ(player->amount(GOLD), gold - 400);
    auto& owned = player->state.change<msg::QueryMyselfHeroRes>();
    ASSERT_EQ(owned.artifacts_size(), 2);
    EXPECT_EQ(owned.artifacts(0).level(), 1);
    EXPECT_EQ(owned.artifacts(0).exp(), 50);
    EXPECT_GT(player->hero(HERO)->ability(), equipped);
}

TEST_F(PlayerRequests, RequiresTheOtherHeroForBondsAndFriendships)
{
    msg::ActiveFriendshipReq activate;
    activate.set_hero_entry(HERO);
    activate.set_order(1);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(activate), proto::NOT_YET);
    player->addHero(OTHER_HERO);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(activate), 0);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(activate), proto::ALREADY_DONE);

    msg::FetterUpgradeReq upgradeBond;
    upgradeBond.set_hero_entry(HERO);
    upgradeBond.set_entry(400000);
    EXPECT_EQ(status<msg::FetterUpgradeRes>(upgradeBond), proto::NOT_YET);
    player->changeHero(OTHER_HERO)->set_grade(1);
    activate.set_order(2);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(activate), proto::NOT_YET) << "the artifact is missing";
    EXPECT_EQ(status<msg::FetterUpgradeRes>(upgradeBond), 0);
    EXPECT_EQ(player->hero(HERO)->fetters(0).level(), 1);
    EXPECT_EQ(status<msg::FetterUpgradeRes>(upgradeBond), proto::NOT_YET) << "already the last level";
}

TEST_F(PlayerRequests, ChangesNameAndAvatar)
{
    int64_t diamonds = player->amount(DIAMONDS);
    msg::ChangeNicknameReq rename;
    for (auto& [name, expected] : std::vector<std::pair<std::string, int>>{{"", proto::NOT_FOUND},
                                                                           {std::string(25, 'a'), proto::NAME_TOO_LONG},
                                                                           {"a\nb", proto::NOT_FOUND},
                                                                           {"小華", 0},
                                                                           {"小華", proto::ALREADY_DONE},
                                                                           {"小美", 0}}) {
        rename.set_new_nickname(name);
        EXPECT_EQ(status<msg::ChangeNicknameRes>(rename), expected) << name;
    }
    EXPECT_EQ(client.role().player().nickname(), "小美");
    EXPECT_EQ(player->amount(DIAMONDS), diamonds - 100) << "the first change is free";

    msg::ChangeAvatarReq changeAvatar;
    changeAvatar.set_avatar_entry(OTHER_HERO);
    EXPECT_EQ(status<msg::ChangeAvatarRes>(changeAvatar), proto::NOT_FOUND);
    player->addHero(OTHER_HERO);
    EXPECT_EQ(status<msg::ChangeAvatarRes>(changeAvatar), 0);
    EXPECT_EQ(player->info().avatar(), OTHER_HERO);
    EXPECT_EQ(player->info().frame(), 10000);
}

TEST_F(PlayerRequests, DrawsFreeOnceAndGuaranteesHeroes)
{
    auto pool = [&](int which) { return client.ask<msg::QueryGachaRes>(msg::QueryGachaReq()).gacha_info(which); };
    EXPECT_EQ(pool(0).free_cd_time(), 0);
    EXPECT_EQ(pool(1).rest_num(), 2);
    int64_t tickets = player->amount(TICKET);
    constexpr int64_t COMMON_POOL = 1000, DIAMOND_POOL = 2000;
    server->setTime(server->now() + 20 * vz::HOUR);
    msg::GachaReq draw;
    draw.set_gacha_entry(COMMON_POOL);
    auto drawn = client.ask<msg::GachaRes>(draw);
    ASSERT_EQ(drawn.prizes_size(), 1);
    EXPECT_EQ(drawn.prizes(0).refer(), OTHER_HERO) << "the fixed prize of the first draw";
    EXPECT_GT(drawn.free_cd_time(), server->now());
    EXPECT_EQ(player->amount(TICKET), tickets);
    EXPECT_EQ(client.ask<msg::GachaRes>(draw).prizes(0).refer(), POTION);
    EXPECT_EQ(player->amount(TICKET), tickets - 1);

    draw.set_gacha_entry(DIAMOND_POOL);
    draw.set_ten(true);
    EXPECT_EQ(status<msg::GachaRes>(draw), proto::NOT_ENOUGH);
    player->add(DIAMOND_TICKET, 20);
    auto ten = client.ask<msg::GachaRes>(draw);
    ASSERT_EQ(ten.prizes_size(), 10);
    EXPECT_EQ(ten.prizes(1).refer(), OTHER_HERO);
    EXPECT_EQ(player->amount(DIAMOND_TICKET), 10);
    EXPECT_EQ(status<msg::GachaRes>(draw), server::LESS_THAN_TEN_LEFT);
    server->setTime(vz::dayAfter(server->now(), 1));
    client.step(3);
    EXPECT_EQ(pool(0).free_cd_time(), 0) << "the next day, at whatever time the last free draw was";
    EXPECT_EQ(pool(1).dmd_num(), 0);
}

TEST_F(PlayerRequests, LimitsStorePurchasesUntilTheRefresh)
{
    msg::StoreQueryReq query;
    query.set_store_entry(1);
    auto store = client.ask<msg::StoreQueryRes>(query);
    ASSERT_EQ(store.result_size(), 2);
    EXPECT_NE(store.result(0).goods_entry(), store.result(1).goods_entry());
    EXPECT_EQ(store.next_refresh_cost(), 20);

    int64_t gold = player->amount(GOLD);
    msg::StoreBuyGoodsReq buy;
    buy.set_store_entry(1);
    buy.set_goods_idx(2);
    for (auto [quantity, expected] :
         std::vector<std::pair<int64_t, int>>{{-1, proto::NOT_FOUND}, {4, proto::LIMIT_REACHED}, {3, 0}}) {
        buy.set_quantity(quantity);
        EXPECT_EQ(status<msg::StoreBuyGoodsRes>(buy), expected) << quantity;
    }
    buy.clear_quantity();
    EXPECT_EQ(status<msg::StoreBuyGoodsRes>(buy), proto::LIMIT_REACHED);
    EXPECT_EQ(player->amount(GOLD), gold - 300);
    EXPECT_EQ(player->amount(POTION), 15);

    msg::StoreRefreshReq refresh;
    refresh.set_store_entry(1);
    int64_t diamonds = player->amount(DIAMONDS);
    EXPECT_EQ(client.ask<msg::StoreRefreshRes>(refresh).next_refresh_cost(), 50);
    EXPECT_EQ(player->amount(DIAMONDS), diamonds - 20);
    EXPECT_EQ(status<msg::StoreBuyGoodsRes>(buy), 0);
    server->setTime(server->now() + vz::DAY);
    EXPECT_EQ(status<msg::StoreBuyGoodsRes>(buy), proto::GOODS_CHANGED) << "the player still sees yesterday's goods";
    store = client.ask<msg::StoreQueryRes>(query);
    EXPECT_EQ(store.next_refresh_cost(), 20);
    EXPECT_EQ(store.result(1).sell_cnt(), 0);
}

TEST_F(PlayerRequests, RaisesMallPrices)
{
    int64_t diamonds = player->amount(DIAMONDS);
    msg::MallBuyGoodsReq buy;
    for (auto [goods, count, expected] : std::vector<std::tuple<int64_t, int64_t, int>>{
             {1, 3, 0}, {1, 2, proto::LIMIT_REACHED}, {1, 0, proto::NOT_FOUND}, {2, 1, proto::LEVEL_TOO_LOW}}) {
        buy.set_goods_entry(goods);
        buy.set_goods_buy_count(count);
        EXPECT_EQ(status<msg::MallBuyGoodsRes>(buy), expected) << count << " of " << goods;
    }
    EXPECT_EQ(player->amount(DIAMONDS), diamonds - 40);
    EXPECT_EQ(player->amount(POTION), 6);
    EXPECT_EQ(client.ask<msg::MallQueryRes>(msg::MallQueryReq()).goods_list(0).goods_buy_count(), 3);
}

TEST_F(PlayerRequests, LimitsGoldPurchases)
{
    int64_t diamonds = player->amount(DIAMONDS), gold = player->amount(GOLD);
    msg::BuyGoldReq buy;
    buy.set_num(4);
    auto bought = client.ask<msg::BuyGoldRes>(buy);
    EXPECT_EQ(player->amount(DIAMONDS), diamonds - 40);
    EXPECT_EQ(bought.used(), 4);
    int64_t total = 0;
    for (auto& result : bought.results())
        total += result.gold();
    EXPECT_EQ(player->amount(GOLD), gold + total);
    EXPECT_GE(total, 1100 + 1210 + 1320 + 1430);
    EXPECT_EQ(status<msg::BuyGoldRes>(buy), proto::LIMIT_REACHED);
    buy.set_num(-1);
    EXPECT_EQ(status<msg::BuyGoldRes>(buy), proto::NOT_FOUND);
}

TEST_F(PlayerRequests, RestoresEnergyUpToALimit)
{
    constexpr int64_t INTERVAL = 300, MAXIMUM = 120;
    player->add(ENERGY, -player->amount(ENERGY) + 50);
    client.role();
    server->setTime(server->now() + INTERVAL * 10 + 1);
    client.role();
    EXPECT_EQ(player->amount(ENERGY), 60);
    server->setTime(server->now() + INTERVAL * 1000);
    client.role();
    EXPECT_EQ(player->amount(ENERGY), MAXIMUM);
    player->add(ENERGY, 500);
    server->setTime(server->now() + INTERVAL * 1000);
    client.role();
    EXPECT_EQ(player->amount(ENERGY), MAXIMUM + 500);
}

TEST_F(PlayerRequests, AnswersRequestsOfMissingFeatures)
{
    EXPECT_EQ(status<msg::QueryBuySpellPointRes>(msg::QueryBuySpellPointReq()), 0);
    EXPECT_EQ(status<msg::MemberGiftRes>(msg::MemberGiftReq()), proto::NOT_HERE);
}

TEST_F(PlayerRequests, AcceptsOnlyOwnedHeroesInALineup)
{
    auto set = [&](std::vector<int64_t> units, int64_t lineup = LINEUP_TYPE_MAIN) {
        msg::SetLineupReq request;
        request.mutable_units()->Add(units.begin(), units.end());
        request.set_lineup(lineup);
        return status<msg::SetLineupRes>(request);
    };
    EXPECT_NE(set({0, 0, 0, 0, 0, 0}, LINEUP_MINING_B), 0) << "nobody could attack its point of the mines";
    EXPECT_EQ(set({0, 0, 0, 0, 0, HERO}), 0);
    EXPECT_THAT(player->info().units(), ElementsAre(0, 0, 0, 0, 0, HERO));
    for (auto& units : std::vector<std::vector<int64_t>>{
             {HERO}, {HERO, HERO, 0, 0, 0, 0}, {OTHER_HERO, 0, 0, 0, 0, 0}, {0, 0, 0, 0, 0, 0}})
        EXPECT_NE(set(units), 0);
    EXPECT_THAT(player->info().units(), ElementsAre(0, 0, 0, 0, 0, HERO));
}

/// A refused request can't undo changes to other players, so the player's saved size is checked first.
TEST_F(PlayerRequests, RefusesRequestsOfPlayersWithTooMuchData)
{
    player->changeStats().set_play_guides(std::string(5 << 20, '1'));
    server->step();
    bool hasBegun = false;
    EXPECT_EQ(server->change(*player, [&] { return hasBegun = true, 0; }), proto::LIMIT_REACHED);
    EXPECT_FALSE(hasBegun);
}

TEST_F(PlayerRequests, FindsAPlayerAmongManyWithSimilarNames)
{
    auto number = std::to_string(player->info().id());
    for (int i = 0; i < 20; i++) {
        Client other(*server);
        other.create(std::to_string(i));
        auto self = server->playerOf(std::to_string(i));
        server->change(*self,
                       [&] { return self->changeInfo().set_nickname(fmt::format("小明Ken{}{}", number, i)), 0; });
    }
    server->change(*player, [&] { return player->changeInfo().set_nickname("小明Ken"), 0; });
    auto last = server->playerOf("19");
    server->change(*last, [&] { return last->changeInfo().set_nickname("雪_"), 0; });
    Client seeker(*server);
    seeker.create("小美");
    for (auto& [word, who] : {std::pair(std::string("小明Ken"), player),
                              {number, player},
                              {"小明ken ", player},
                              {number, player},
                              {"_", last}}) { // others come in random order
        msg::FindFriendReq search;
        search.set_keyword(word);
        auto found = seeker.ask<msg::FindFriendRes>(search);
        ASSERT_GT(found.friends_size(), 0) << word;
        EXPECT_EQ(found.friends(0).owner(), who->info().id()) << word;
    }
}

TEST_F(PlayerRequests, FindsAPlayerBeforeBotsWithSimilarNames)
{
    constexpr const char* PART_OF_NAME = "小梅"; // more bots have it than a reply lists
    server->change(*player, [&] { return player->changeInfo().set_nickname("小梅在台北"), 0; });
    Client seeker(*server);
    seeker.create("小美");
    for (int i = 0; i < 10; i++) { // others come in random order
        msg::FindFriendReq search;
        search.set_keyword(PART_OF_NAME);
        EXPECT_EQ(seeker.ask<msg::FindFriendRes>(search).friends(0).owner(), player->info().id());
    }
}

TEST_F(PlayerRequests, LimitsTheNumberOfChatPartners)
{
    server::Player stranger(*server, "stranger");
    for (int64_t id = 1; id <= 70; id++) {
        stranger.changeInfo().set_id(id);
        server::sayTo(stranger, *player, server::lineOf("嗨"));
    }
    auto partners = server::partnersOf(*player);
    EXPECT_EQ(partners.size(), 50);
    EXPECT_TRUE(vz::contains(partners, 70));
}
