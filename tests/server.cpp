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
#include "message/campaign.pb.h"
#include "message/chat.pb.h"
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
using testing::HasSubstr;
using testing::Not;

namespace {

/// A world of two heroes, two stages and the monsters of the engine's own tests.
struct SmallWorld
{
    std::string folder = testing::TempDir() + "server-data-" + std::to_string(getpid());

    SmallWorld()
    {
        namespace fs = std::filesystem;
        fs::remove_all(folder);
        fs::create_directories(folder + "/text");
        for (auto& file : fs::directory_iterator(fs::path(FIGHTS_FOLDER) / "data"))
            add(file.path().filename(), *vz::readFile(file.path()));
        rows("hero_info", "entry class gender vocation_id is_active item convert_num quality equip",
             {"3011 1 1 1 1 3011 30 2 {30110,30111,30112,30113,}", "2021 1 1 2 1 2021 30 2 {20210,20211,20212,20213,}",
              "601 12 1 1 0 0 0 1 {0,0,0,0,}", "602 12 1 1 0 0 0 1 {0,0,0,0,}"});
        rows("hero_quality_info", "id hero_entry quality sub_entry", {"1 3011 2 3012", "2 2021 2 2022"});
        rows("hero_spell_info", "entry normal_attack_spell tran_spell spell aureole",
             {"3012 102 0 {113,0,0,} 0", "2022 102 0 {0,0,0,} 0", "7001 102 0 {113,0,0,} 0", "7002 102 0 {0,0,0,} 0"});
        rows("hero_upgrade",
             "entry hero_entry grade require_level gold item amount attr_base attr_grow spell_fight spell_level",
             {"1 3012 0 2 1000 {20,0,} {5,0,} {1000.0,300.0,5000.0,} {50.0,20.0,350.0,} \"[[0,0]]\" 0",
              "2 3012 1 0 0 {0,0,} {0,0,} {2000.0,600.0,9000.0,} {70.0,30.0,500.0,} \"[[0,0]]\" 0"});
        rows("hero_levelup", "level exp", {"1 80", "2 130", "3 180"});
        rows("player_levelup", "level need_exp recovery_energy hero_max_level", {"1 20 5 3", "2 1000 5 5"});
        rows("equip_levelup_cost", "position level cost_value", {"0 1 10", "0 2 12", "1 1 10", "1 2 12"});
        rows("equip_upquality_info",
             "entry position quality next_quality required_player_level attr_class attr_base attr_grow",
             {"1 0 10 20 5 {2001,0,0,0,} {16.0,0.0,0.0,0.0,} {2.0,0.0,0.0,0.0,}"});
        rows("item_info", "entry class stackable price exp arg",
             {"1 100 999999999 0 0 {0,0,}", "2 100 1500 0 0 {0,0,}", "3 100 0 0 0 {0,0,}", "101 2 0 100 60 {0,0,}",
              "200001 30 0 0 0 {502,0,}", "40101 50 0 5 0 {0,0,}", "40102 50 0 0 0 {0,0,}"});
        rows("item_compose", "item_id material amount", {"40102 {40101,0,0,} {4,0,0,}"});
        rows("drop_group", "drop_id drop_group_id probability", {"500 1 1.0", "501 2 1.0", "502 3 1.0"});
        rows("drop_base", "drop_group_id drop_type item_id amount weight min_level max_level",
             {"1 20 101 2 10 1 255", "2 20 3 30 10 1 255", "3 30 2021 1 10 1 255"});
        rows("vip_info", "entry vip",
             {"1060 {\"5\",\"7\",}", "1520 {\"12\",\"20\",}", "1270 {\"[[1,4],[2,0]]\",\"\",}"});
        rows("chapter_info", "entry idx catalog star_req award", {"10000 1 1 {3,6,9,} {502,500,500,}"});
        rows("stage_info",
             "entry idx catalog last_stage chapter unlock_level energy maxcount gold player_xp unit_xp visible_drops "
             "first_drop group",
             {"10010 1 1 0 10000 1 6 2 100 25 100 500 501 {9001,0,0,0,0,0,}",
              "10020 2 1 10010 10000 1 6 2 100 25 100 500 501 {9002,0,0,0,0,0,}"});
        rows("npc_info", "entry hero_entry hero_spell level class quality upgrade attr_base",
             {"700 601 7002 1 10 1 0 {50.0,10.0,500.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,}",
              "701 602 7002 1 10 1 0 {900000.0,900000.0,9000000.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,}"});
        rows("npc_group_info", "entry npc name spells",
             {"9001 {700,0,0,0,0,0,} 0 \"{}\"", "9002 {701,0,0,0,0,0,} 0 \"{}\""});
        rows("task_info", "entry class require_type progress child parent drops player_xp score player_level valid",
             {"1 1 3997697 1 0 0 500 10 \"[[1,40]]\" 1 1", "1001 0 131076 2 1002 0 501 0 \"\" 1 1",
              "1002 0 131076 9 0 1001 501 0 \"\" 1 1"});
        rows("daily_chapter_info", "entry idx unlock_level open_days max_times", {"1001 1 1 \"[1,2,3,4,5,6,7]\" 2"});
        rows("daily_stage_info", "entry idx chapter pre_stage_need unlock_level invisible_drops first_drop npc_group",
             {"1001 1 1001 0 1 500 501 9001", "1002 2 1001 1001 1 500 501 9001"});
        rows("friendship_info", "hero_entry order condition effect",
             {"3011 1 \"[0,2021]\" \"[[0,2001,16]]\"", "3011 2 \"[3,901]\" \"[[0,2001,8]]\""});
        rows("fetter_info", "entry hero", {"400000 3011"});
        rows("fetter_upgrade_info", "entry fetter level hero cond_class cond_value attr_class attr_value",
             {"1 400000 0 {2021,0,0,} {1,0,0,} {1,0,0,} {2001,0,0,} {32.0,0.0,0.0,}",
              "2 400000 1 {2021,0,0,} {1,0,0,} {0,0,0,} {2001,0,0,} {0.0,0.0,0.0,}"});
        rows("artifact_info", "entry quality catalog exp can_equip attr_class attr_base attr_grow",
             {"901 3 1 100 1 {2001,} {64.0,} {8.0,}", "902 3 1 100 1 {2001,} {64.0,} {8.0,}",
              "903 3 2 100 1 {2001,} {64.0,} {8.0,}"});
        rows("artifact_levelup", "level required_player_level quality_3_exp", {"1 1 150", "2 1 300", "3 50 600"});
        rows("avatar_info", "entry catalog way", {"3011 1 1", "2021 1 1", "10000 2 0"});
        rows("gacha_info", "entry cost_type cost_num ten_num rep_type rep_num extra_drop_id free_cd_time first_drop",
             {"1000 451 1 10 0 0 0 86400 502", "2000 3 280 2680 452 1 0 86400 0"});
        rows("gacha_group", "entry gacha_group drop_id weight", {"1 4 500 10", "2 1 502 10", "3 1 501 0"});
        rows("gacha_order", "entry class order weight special",
             {"1 1 1 \"[[4,100]]\" 0", "2 2 1 \"[[4,100]]\" 0", "3 2 2 \"[[1,100]]\" 1"});
        rows("store_info", "entry goods_amount refresh_rule refresh_cost refresh_cost_item",
             {"1 2 \"[[0],[1,\\\"12:00\\\",\\\"24:00\\\"],[2,0]]\" \"[[20,1],[50,9]]\" 3"});
        rows(
            "store_goods_info", "entry store drop_type item amount weight price_item price limit",
            {"1 1 20 101 5 10 {1,0,} {100,0,} 3", "2 1 20 101 5 10 {1,0,} {100,0,} 3", "3 1 20 2 1 0 {1,0,} {1,0,} 0"});
        rows("mall_goods_info", "entry category item_id item_amount item_price level_limit",
             {"1 20 101 2 \"[[10,2],[20,9]]\" 1", "2 20 101 2 \"[[10,2]]\" 9"});
        // Steps that nobody takes here.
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

    ~SmallWorld() { std::filesystem::remove_all(folder); }

    /// Each row has its values in the order of the columns, with blanks between them.
    void rows(const std::string& name, const std::string& columns, const std::vector<std::string>& rows)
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

constexpr int64_t MORNING = 1782000000; // some day in June 2026

struct LocalServer : testing::Test
{
    std::string save = testing::TempDir() + "server-save-" + std::to_string(getpid());
    std::unique_ptr<Server> server;

    LocalServer()
    {
        static SmallWorld world;
        if (app.configs->folder() != world.folder)
            app.configs->open(world.folder);
        forget();
        vz::Clock::get().setDeviceTime(MORNING);
        start();
    }
    ~LocalServer() override
    {
        server.reset();
        forget();
    }
    void forget()
    {
        for (auto& file : server::WorldFile::files(save))
            std::filesystem::remove_all(file);
    }
    void start(uint16_t port = 0)
    {
        server = std::make_unique<Server>(Server::Options{.save = save, .port = port, .seed = 7});
    }
    void passes(int seconds)
    {
        for (; seconds > 0; seconds--)
            vz::Clock::get().step(1), server->step();
    }
    /// What a web request is answered; with a body it sends something.
    vz::HttpAnswer asks(const std::string& path, const std::string& body = "")
    {
        vz::Http http;
        vz::Owner screen;
        vz::HttpAnswer answer;
        http.send({server->httpAddress() + path, "POST", {}, body}, screen.ownerRef(),
                  [&](auto& came) { answer = came; });
        for (int i = 0; i < 2000 && http.pending(); i++)
            http.step(), untilArrived(), server->step();
        return answer;
    }
};

}

TEST_F(LocalServer, TellsWhereToPlay)
{
    vz::Http http;
    vz::Owner screen;
    auto ask = [&](std::string name, std::string body) {
        vz::Json reply;
        http.send({server->httpAddress() + name, "POST", {}, body}, screen.ownerRef(),
                  [&](auto& answer) { reply = vz::readJson(answer.body); });
        for (int i = 0; i < 2000 && http.pending(); i++)
            http.step(), untilArrived(), server->step();
        return vz::partOf(reply, "data");
    };
    auto known = ask("server/", "gameId=1&opId=1&appId=1.game&columns=a");
    auto own = known["list"][0];
    EXPECT_EQ(vz::numberIn(own, "socket_port"), server->port());
    EXPECT_EQ(ask("getRecommendServer/", "opId=1")["recommend"][0], own["server_id"]);
    EXPECT_EQ(ask("server/server/list.php?", "gameId=1&opId=1&gameOpId=2")[0], own);
    std::string id = own["server_id"].dump();
    EXPECT_EQ(ask("getServerStatus/", "serverId=" + id)["status"], 0);
    server->status = 1;
    EXPECT_EQ(ask("getServerStatus/", "serverId=" + id)["status"], 1);
    EXPECT_EQ(ask("getServerStatus/", "serverId=5")["status"], 3);
    EXPECT_FALSE(ask("getNoticeList/", "lang=tw")["list"].empty());

    Client client(*server);
    msg::QuerySrvInfoReq query;
    query.set_server_id(std::stoll(id));
    auto info = client.ask<msg::QuerySrvInfoRes>(query);
    EXPECT_EQ(info.addr(), "127.0.0.1:" + std::to_string(server->port()));
}

TEST_F(LocalServer, OtherMachinesAreToldItsName)
{
    server.reset();
    server = std::make_unique<Server>(Server::Options{.save = save, .host = "localhost"});
    EXPECT_TRUE(server->httpAddress().starts_with("http://localhost:"));
    msg::QuerySrvInfoReq query;
    query.set_server_id(server->options().id);
    auto address = "localhost:" + std::to_string(server->port());
    EXPECT_EQ(Client(*server).ask<msg::QuerySrvInfoRes>(query).addr(), address);
}

TEST_F(LocalServer, AnAccountBelongsToItsToken)
{
    std::string log;
    vz::onLog([&](auto, auto line) { log += line; });
    Client client(*server);
    EXPECT_EQ(client.signIn("小明", "secret-ticket"), proto::NOCHARACTERFOUND);
    EXPECT_EQ((client.signIn<msg::GameplayReq, msg::GameplayRes>("小明", "secret-ticket")), 0);
    auto role = client.role();
    EXPECT_EQ(role.player().level(), 1);
    EXPECT_EQ(role.server_open_days(), 1);

    Client thief(*server);
    EXPECT_EQ(thief.signIn("小明", "guess"), proto::SIGN_IN_REFUSED);
    EXPECT_EQ(thief.signIn("小明", ""), proto::SIGN_IN_REFUSED);
    EXPECT_FALSE(thief.next<msg::QueryMyselfRes>());
    thief.say(msg::QueryMyselfReq());
    thief.steps(20);
    EXPECT_EQ(thief.link.state(), vz::TcpLink::State::Closed) << "who hasn't signed in hears nothing";

    // The second sign-in ends the first, which hears why.
    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "secret-ticket"), 0);
    EXPECT_EQ(client.next<msg::DisconnectNotify>()->reason(), 1);
    client.steps(20);
    EXPECT_EQ(client.link.state(), vz::TcpLink::State::Closed);
    EXPECT_EQ(again.role().player().id(), role.player().id());

    vz::onLog({});
    EXPECT_THAT(log, Not(HasSubstr("secret-ticket")));
    server.reset();
    EXPECT_THAT(*vz::readFile(save), Not(HasSubstr("secret-ticket")));
}

TEST_F(LocalServer, ChangesAreToldFieldByFieldBeforeTheReplyOrNotAtAll)
{
    Client client(*server);
    client.create("小明");
    auto player = server->player(client.role().player().id());
    player->add(1, 500);

    EXPECT_EQ(server->change(*player,
                             [&] {
                                 player->changeInfo().set_level(31);
                                 player->changeInfo().set_vip(4);
                                 player->add(1, 150);
                                 return 0;
                             }),
              0);
    auto told = client.next<msg::ClientNotification>();
    ASSERT_TRUE(told);
    std::map<int64_t, msg::NotificationDelta> deltas;
    for (auto& delta : told->notifications())
        deltas[delta.ident()] = delta;
    EXPECT_EQ(deltas[proto::PLAYER_CHANGED].flags(), "\x05");
    EXPECT_THAT(deltas[proto::PLAYER_CHANGED].data(), ElementsAre(31, 4));
    EXPECT_THAT(deltas[proto::ITEM_CHANGED].data(), ElementsAre(1, player->amount(1)));

    int64_t gold = player->amount(1);
    EXPECT_EQ(server->change(*player,
                             [&] {
                                 player->add(1, -100);
                                 return +proto::NOT_ENOUGH;
                             }),
              proto::NOT_ENOUGH);
    EXPECT_EQ(player->amount(1), gold);
    client.steps(10);
    EXPECT_TRUE(client.heard.empty());
}

TEST_F(LocalServer, KeepsItsPlayersAcrossARestart)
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

/// Its clock was put right after it had opened. Rankings divide by its age.
TEST_F(LocalServer, IsNeverYoungerThanADay)
{
    vz::Clock::get().setDeviceTime(MORNING - vz::DAY);
    EXPECT_EQ(server->openDays(), 1);
}

/// Numbers go up with each player, comment and packet, and reach those that belong to the residents one day.
TEST_F(LocalServer, NobodyIsTakenForAResident)
{
    server->state.change<save::World>().set_last_id(server::Bots::FIRST_ID - 1);
    Client(*server).create("小明");
    auto player = server->playerOf("小明");
    EXPECT_EQ(server->player(player->info().id()), player);
    server->change(*player, [&] { return player->add(1, 10), 0; });
    int64_t gold = player->amount(1);
    server->step();
    server.reset();
    start();
    EXPECT_EQ(server->playerOf("小明")->amount(1), gold);
}

/// As after a power cut: the files as they are at this moment, and nobody who could tidy up.
TEST_F(LocalServer, WhatWasConfirmedSurvivesAKill)
{
    Client client(*server);
    client.create("小明");
    std::string at = save + "-killed";
    auto player = server->player(client.role().player().id());
    for (int time = 1; time <= 5; time++) {
        server->change(*player, [&] { return player->add(1, 10), 0; });
        client.role();
        for (auto end : {"", "-wal"})
            std::filesystem::copy_file(save + end, at + end, std::filesystem::copy_options::overwrite_existing);
        Server next({.save = at, .seed = 7});
        ASSERT_TRUE(next.players().contains("小明"));
        EXPECT_EQ(next.players().at("小明")->amount(1), player->amount(1));
    }
    for (auto& file : server::WorldFile::files(at))
        std::filesystem::remove(file);
}

TEST_F(LocalServer, ADamagedWorldStaysClosedAndItsCopyIsNamed)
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
        {"cut", [](auto& bytes) { bytes.resize(bytes.size() / 2); }},
        {"emptied", [](auto& bytes) { bytes.clear(); }},
        {"a bit of its head", [](auto& bytes) { bytes[12] ^= 1; }},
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
        EXPECT_EQ(vz::readFile(save), bytes) << "somebody may still mend it";
    }
    std::filesystem::rename(save + ".copy", save + "-kept");
    std::filesystem::create_directory(save + ".copy"); // there, and yet nobody can read it
    try {
        start();
        ADD_FAILURE();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), HasSubstr(save + ".copy can't be opened"));
    }
    std::filesystem::remove(save + ".copy");
    std::filesystem::rename(save + "-kept", save);
    vz::writeFile(save + "-wal", journal); // of the damaged one, whose server was killed
    start();
    Client again(*server);
    EXPECT_EQ(again.signIn("小美", "小美's token"), proto::NOCHARACTERFOUND) << "she came after the copy";
    again.signIn("小明", "小明's token");
    EXPECT_EQ(again.role().player().guid(), before.player().guid());
}

TEST_F(LocalServer, AWorldOfANewerServerStaysAsItIs)
{
    constexpr size_t FORMAT_VERSION = 60; // where SQLite keeps a world's number
    Client(*server).create("小明");
    server.reset();
    std::string newer = *vz::readFile(save);
    newer[FORMAT_VERSION] = 1;
    newer.replace(newer.find("sum INTEGER"), 3, "new"); // its tables needn't be ours
    vz::writeFile(save, newer);
    try {
        start();
        ADD_FAILURE();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), HasSubstr("Update this one"));
    }
    EXPECT_EQ(vz::readFile(save), newer);
}

TEST_F(LocalServer, SendsBackWhatOnlyANewerOneKnows)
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
    EXPECT_EQ(client.role().player().level(), 1) << "and listens on";
}

namespace {

/// A player whose gold tells how old a world is.
struct Times : LocalServer
{
    void earns(int64_t gold)
    {
        auto player = server->playerOf("小明");
        server->change(*player, [&] { return player->add(1, gold), 0; });
        server->step();
    }
    int64_t gold() { return server->playerOf("小明")->amount(1); }
    /// So much that the journal begins anew.
    void livesOn(const std::function<void()>& look = [] {})
    {
        constexpr size_t MUCH = 1 << 20; // bytes
        for (char letter = 'a'; letter < 'm'; letter++) {
            auto player = server->playerOf("小明");
            server->change(*player, [&] { return player->changeInfo().set_phone(std::string(MUCH, letter)), 0; });
            earns(1);
            look();
        }
    }
    /// As `sqlite3 FILE ".backup COPY"`.
    void backsUp(const std::string& copy)
    {
        sqlite3 *from = nullptr, *to = nullptr;
        sqlite3_open(save.c_str(), &from), sqlite3_open(copy.c_str(), &to);
        auto backup = sqlite3_backup_init(to, "main", from, "main");
        EXPECT_EQ(sqlite3_backup_step(backup, -1), SQLITE_DONE);
        sqlite3_backup_finish(backup);
        sqlite3_close(from), sqlite3_close(to);
    }
    /// Somebody who reads until he is closed.
    sqlite3* reads()
    {
        sqlite3* reader = nullptr;
        sqlite3_open(save.c_str(), &reader);
        EXPECT_EQ(sqlite3_exec(reader, "BEGIN; SELECT count(*) FROM message", nullptr, nullptr, nullptr), SQLITE_OK);
        return reader;
    }
    void puts(const std::string& from, const std::string& to)
    {
        std::filesystem::copy_file(from, to, std::filesystem::copy_options::overwrite_existing);
    }
    Times() { Client(*server).create("小明"); }
};

}

/// However it was made, and though the server that ran last was killed.
TEST_F(Times, ACopyGoesOnAsItWas)
{
    std::string copy = save + ".copy", journal = save + "-wal";
    const std::pair<const char*, std::function<void()>> WAYS[] = {
        {"the file of a server that has ended", [&] { server.reset(), puts(save, copy), start(); }},
        {"by other tools, while it runs", [&] { backsUp(copy); }},
    };
    for (auto& [way, make] : WAYS) {
        earns(100);
        int64_t then = gold();
        make();
        livesOn();
        std::string left = *vz::readFile(journal);
        server.reset();
        puts(copy, save);
        vz::writeFile(journal, left);
        start();
        EXPECT_EQ(gold(), then) << way;
    }
}

/// Until then the journal can't begin anew.
TEST_F(Times, ACopyThatWasMadeWhileSomebodyReadsGoesOnAsItWas)
{
    std::string copy = save + ".copy", journal = save + "-wal";
    sqlite3* reader = reads();
    livesOn();
    int64_t then = gold();
    backsUp(copy);
    earns(1);
    sqlite3_close(reader);
    earns(1); // now the journal is written into the file
    earns(1);
    std::string left = *vz::readFile(journal);
    server.reset();
    puts(copy, save);
    vz::writeFile(journal, left);
    start();
    EXPECT_EQ(gold(), then);
}

/// Somebody goes back to one copy, and then to another.
TEST_F(Times, WorldsThatWentOnFromOneCopyAreToldApart)
{
    std::string copy = save + ".copy", journal = save + "-wal";
    backsUp(copy);
    std::string first = *vz::readFile(copy);
    livesOn();
    int64_t then = gold();
    backsUp(copy);
    std::string second = *vz::readFile(copy);
    server.reset();
    vz::writeFile(save, first);
    start();
    std::vector<std::string> journals; // that a kill may leave
    livesOn([&] { journals.push_back(*vz::readFile(journal)); });
    for (auto& left : journals) {
        server.reset();
        vz::writeFile(save, second);
        vz::writeFile(journal, left);
        start();
        EXPECT_EQ(gold(), then);
    }
}

/// A part of the journal has gone into the file then, the rest must wait for the reader.
TEST_F(Times, AKilledServerLosesNothingWhileSomebodyReadsItsWorld)
{
    std::string journal = save + "-wal";
    earns(100);
    sqlite3* reader = reads();
    livesOn();
    int64_t now = gold();
    std::string file = *vz::readFile(save), rest = *vz::readFile(journal);
    sqlite3_close(reader);
    server.reset();
    vz::writeFile(save, file);
    vz::writeFile(journal, rest);
    start();
    EXPECT_EQ(gold(), now);
}

/// The power went while the journal went into the file, which begins with what was just being written.
TEST_F(Times, AHalfWrittenHeadIsMendedFromTheJournal)
{
    constexpr size_t SECTOR = 512;
    std::string journal = save + "-wal";
    earns(100);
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

/// The same while a server begins or ends: then there's a journal of what was in the file before.
TEST_F(Times, AHalfWrittenHeadIsPutBackAsItWas)
{
    std::string journal = save + "-journal";
    earns(100);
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

TEST_F(Times, AWorldThatIsTakenAwayIsPutBack)
{
    for (auto& file : server::WorldFile::files(save))
        std::filesystem::remove(file);
    earns(5);
    int64_t now = gold();
    server.reset();
    start();
    EXPECT_EQ(gold(), now);
}

/// Whoever forgets to end the server first finds what he has put there, whole.
TEST_F(Times, ACopyThatIsPutInPlaceOfARunningWorldCounts)
{
    std::string copy = save + ".copy";
    for (bool isMoved : {false, true}) {
        int64_t then = gold();
        server.reset(), puts(save, copy), start();
        livesOn();
        isMoved ? std::filesystem::rename(copy, save) : puts(copy, save);
        livesOn();
        server.reset();
        start();
        EXPECT_EQ(gold(), then) << isMoved;
    }
}

TEST_F(Times, OtherToolsMayLookIntoARunningWorld)
{
    earns(1);
    auto look =
        fmt::format("python3 -c \"import sqlite3; sqlite3.connect('{}').execute('SELECT * FROM player')\"", save);
    ASSERT_EQ(std::system(look.c_str()), 0);
    EXPECT_TRUE(std::filesystem::exists(save + "-wal")) << "whoever is the last takes the journal away";
}

/// The journal stays until the last of them has gone.
TEST_F(Times, AWorldThatHasEndedIsCopiedAloneWhileOtherToolsHaveItOpen)
{
    std::string copy = save + ".copy";
    earns(100);
    int64_t now = gold();
    sqlite3* reader = nullptr;
    sqlite3_open(save.c_str(), &reader);
    EXPECT_EQ(sqlite3_exec(reader, "SELECT count(*) FROM message", nullptr, nullptr, nullptr), SQLITE_OK);
    server.reset();
    puts(save, copy);
    sqlite3_close(reader);
    puts(copy, save);
    start();
    EXPECT_EQ(gold(), now);
}

TEST_F(Times, AWorldHasOneServerWhateverItIsCalled)
{
    std::string link = save + "-link";
    std::filesystem::create_symlink(save, link);
    EXPECT_THROW(Server({.save = link}), std::runtime_error);
    std::filesystem::remove(link);
}

TEST_F(LocalServer, ACopyLeavesTheWorldItsRoom)
{
    namespace fs = std::filesystem;
    std::string copy = save + ".copy", unfinished = copy + ".new";
    passes(1);
    auto size = fs::file_size(save);
    fs::resize_file(save, fs::space(save).available); // so large a world has no room beside itself
    passes(120);
    EXPECT_FALSE(fs::exists(copy) || fs::exists(unfinished));
    fs::resize_file(save, size);
    auto begins = [&] {
        for (int seconds = 0; seconds < 7300 && !fs::exists(unfinished); seconds++)
            passes(1);
        return fs::exists(unfinished);
    };
    EXPECT_TRUE(begins());
    server.reset();
    EXPECT_FALSE(fs::exists(unfinished)) << "half a copy is of no use";

    start();
    EXPECT_TRUE(begins());
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    rlimit full{size / 2, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    passes(100);
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_FALSE(fs::exists(copy) || fs::exists(unfinished));
}

TEST_F(LocalServer, AFullDiskIsNoDamage)
{
    server.reset();
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    rlimit full{0, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    try {
        start();
        ADD_FAILURE();
    } catch (const std::runtime_error& error) {
        EXPECT_THAT(error.what(), HasSubstr("untouched")) << "nobody is told to take it away";
    }
    setrlimit(RLIMIT_FSIZE, &usual);
    start();
}

/// One that was kept before there was a database: the whole world, and behind it what has changed.
TEST_F(LocalServer, TakesOverAnOldWorld)
{
    server.reset();
    forget();
    auto part = [](const char* mark, const save::World& world) {
        auto bytes = world.SerializeAsString();
        return fmt::format("{}{:016x}{}{}", mark, bytes.size(), vz::md5(bytes), bytes);
    };
    auto add = [](auto& state, const google::protobuf::Message& message) {
        auto& kept = *state.Add();
        kept.set_type(message.GetTypeName());
        kept.set_value(message.SerializeAsString());
    };
    save::World world, change;
    world.set_opened(MORNING - 5 * 86400);
    world.set_last_id(77);
    auto& old = *world.add_players();
    old.set_account("小明");
    msg::QueryMyselfRes role;
    role.mutable_player()->set_id(77);
    role.add_inventory()->set_entry(1);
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
        EXPECT_EQ(server->player(77)->amount(1), 500);
        EXPECT_EQ(server->state.get<save::Arena>().ranks().at(1), 77);
        EXPECT_GT(server->newId(), 78);
        server.reset();
    }
    EXPECT_EQ(vz::readFile(save + ".old"), bytes);
    std::filesystem::remove(save + ".old");
}

TEST_F(LocalServer, OnlyAMissingFileMeansANewWorld)
{
    server.reset();
    forget();
    std::filesystem::create_directories(save); // there, and yet nobody can read it
    EXPECT_THROW(start(), std::runtime_error);
    EXPECT_TRUE(std::filesystem::is_directory(save));
    std::filesystem::remove(save);
    vz::writeFile(save, "\1world: half of it");
    EXPECT_THROW(start(), std::runtime_error);
    EXPECT_TRUE(std::filesystem::exists(save)) << "somebody may still mend it";
    forget();
    start();
    EXPECT_THROW(Server({.save = save}), std::runtime_error) << "one world has one server";
}

TEST_F(LocalServer, ConfirmsNothingThatItCantSave)
{
    server.reset();
    std::string folder = save + "-folder";
    std::filesystem::remove_all(folder);
    server = std::make_unique<Server>(Server::Options{.save = folder + "/world", .seed = 7});
    Client client(*server);
    msg::GameplayReq login;
    login.mutable_login_info()->set_username("小明");
    login.mutable_login_info()->set_token("t");
    client.say(login);
    client.steps(20);
    EXPECT_TRUE(client.heard.empty());
    std::filesystem::create_directories(folder);
    vz::Clock::get().step(2);
    EXPECT_TRUE(client.next<msg::GameplayRes>()) << "and goes on once there is room";
    server.reset();
    std::filesystem::remove_all(folder);
}

TEST_F(LocalServer, ACrowdIsAskedToComeLater)
{
    server.reset();
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    rlimit tight{213, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &tight);
    start();
    setrlimit(RLIMIT_NOFILE, &usual);
    Client player(*server);
    player.create("小明");
    std::vector<std::unique_ptr<Client>> crowd;
    for (int i = 0; i < 20; i++)
        crowd.push_back(std::make_unique<Client>(*server));
    player.steps();
    EXPECT_EQ(player.role().player().level(), 1);
    EXPECT_EQ(crowd[0]->next<msg::DisconnectNotify>()->reason(), 2);
    Client next(*server);
    EXPECT_EQ(next.create("小美"), 0) << "silent lines keep nobody out";

    std::vector<std::unique_ptr<Client>> others;
    for (int i = 0; i < 10; i++) {
        others.push_back(std::make_unique<Client>(*server));
        EXPECT_EQ(others.back()->create(std::to_string(i)), 0);
    }
    Client late(*server);
    EXPECT_EQ(late.next<msg::DisconnectNotify>()->reason(), 2) << "all of them play";

    // Whoever has nothing to say leaves by himself, too.
    others.clear();
    player.steps();
    Client silent(*server);
    silent.steps();
    for (int i = 0; i < 3; i++)
        vz::Clock::get().step(30), player.steps(2);
    silent.steps(5);
    EXPECT_EQ(silent.link.state(), vz::TcpLink::State::Closed);
}

/// A client on a slow line, which takes little at a time and talks on.
struct SlowClient
{
    vz::TcpServer door{0};
    int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    std::unique_ptr<server::Connection> connection;

    SlowClient()
    {
        int few = 4096;
        setsockopt(socket, SOL_SOCKET, SO_RCVBUF, &few, sizeof few);
        sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(door.port()), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        EXPECT_EQ(connect(socket, reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
        connection = std::make_unique<server::Connection>(door.accept(), nullptr);
        connection->markSignedIn();
        connection->send(std::string(1 << 20, '.'));
        connection->send("last words");
        connection->close();
    }
    ~SlowClient() { close(socket); }
    void steps()
    {
        connection->readSocket();
        connection->writeSocket();
    }
};

TEST(SlowClients, LastWordsReachASlowClient)
{
    SlowClient client;
    std::string heard;
    char bytes[4096];
    for (ssize_t count = -1; count != 0;) {
        client.steps();
        ASSERT_FALSE(client.connection->isOver()) << heard.size();
        send(client.socket, "...", 3, MSG_NOSIGNAL);
        count = recv(client.socket, bytes, sizeof bytes, MSG_DONTWAIT);
        ASSERT_TRUE(count >= 0 || errno == EAGAIN) << strerror(errno);
        heard.append(bytes, static_cast<size_t>(std::max<ssize_t>(count, 0)));
    }
    EXPECT_THAT(heard, testing::EndsWith("last words"));
    shutdown(client.socket, SHUT_WR);
    for (int i = 0; i < 1000 && !client.connection->isOver(); i++)
        client.steps();
    EXPECT_TRUE(client.connection->isOver());
}

TEST(SlowClients, WhoNeverReadsIsCutOffAfterAWhile)
{
    SlowClient client;
    for (int seconds : {1, 28, 2}) {
        client.steps();
        EXPECT_FALSE(client.connection->isOver());
        vz::Clock::get().step(seconds);
    }
    client.steps();
    EXPECT_TRUE(client.connection->isOver());
}

TEST_F(LocalServer, NobodyTakesThePlaceOfAllOthers)
{
    server.reset();
    server =
        std::make_unique<Server>(Server::Options{.save = save, .perAddress = {.connections = 2, .newAccounts = 1}});
    Client player(*server), another(*server);
    EXPECT_EQ(player.create("小明"), 0);
    EXPECT_EQ(another.create("小美"), proto::LIMIT_REACHED) << "one new account a minute";
    EXPECT_EQ(Client(*server).next<msg::DisconnectNotify>()->reason(), 2) << "two lines at once";
    vz::Clock::get().step(60);
    EXPECT_EQ(another.create("小美"), 0);
    another.link.close("");
    player.steps();
    EXPECT_EQ(Client(*server).create("小明"), 0);
}

TEST_F(LocalServer, ForgetsWhoNeverCameBeyondTheFirstStage)
{
    std::vector<int64_t> ids;
    for (auto name : {"小明", "小美", "阿強"}) {
        Client player(*server);
        ASSERT_EQ(player.create(name), 0);
        ids.push_back(player.role().player().id());
    }
    for (int star : {1, 3})
        server->playerOf("小美")->state.change<msg::QueryMyselfStageRes>().add_stages()->set_star(star);
    auto comesAgain = [&](const std::string& name) { return Client(*server).signIn(name, name + "'s token"); };
    for (int day = 0; day < 8; day++) {
        server->setTime(server->now() + 86400);
        for (int i = 0; i < 5; i++)
            server->step(), vz::Clock::get().step(1);
        EXPECT_EQ(comesAgain("阿強"), 0) << "he comes every day";
    }
    EXPECT_EQ(comesAgain("小明"), proto::NOCHARACTERFOUND);
    EXPECT_EQ(comesAgain("小美"), 0);
    for (std::string place : {"player WHERE id", "message WHERE owner", "measure WHERE player"})
        EXPECT_EQ(server->world.query("SELECT count(*) FROM " + place + " = ?", {ids[0]})[0], 0) << place;
    Client player(*server);
    EXPECT_EQ(player.create("小明"), 0);
    EXPECT_GT(player.role().player().id(), ids.back());
}

TEST_F(LocalServer, WhoStaysAwayIsReadAgainWhenHeIsNeeded)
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

TEST_F(LocalServer, SilentCallersDontHideTheListOfServers)
{
    std::string port = vz::split(server->httpAddress(), ":")[2];
    port.pop_back();
    std::vector<std::unique_ptr<vz::TcpLink>> silent;
    auto call = [&] {
        silent.push_back(std::make_unique<vz::TcpLink>("127.0.0.1", port));
        silent.back()->step();
    };
    server->step(); // sanitizers look at what they meet first through a descriptor
    call();
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    rlimit none{3, usual.rlim_max}; // no descriptor is left for the first
    setrlimit(RLIMIT_NOFILE, &none);
    server->step();
    setrlimit(RLIMIT_NOFILE, &usual);
    for (int i = 0; i < 100; i++)
        call(), server->step();
    EXPECT_EQ(asks("server/").status, 200);
}

/// Whoever can't read the world's file any more can't know who is the best, and finds nobody.
TEST_F(LocalServer, WhatFailsAgainAndAgainHindersNobodyElse)
{
    int faults = 0;
    vz::onLog([&](auto, auto line) { faults += line.starts_with(server::FAULT); });
    auto rename = [this](const std::string& from, const std::string& to) {
        server->world.query("ALTER TABLE player RENAME COLUMN " + from + " TO " + to);
    };
    passes(1);
    rename("level", "height"), rename("token", "secret");
    constexpr int MINUTES = 10;
    passes(MINUTES * 60);
    EXPECT_GT(faults, MINUTES / 2);
    EXPECT_LE(faults, MINUTES + 1) << "it mustn't fill the log";
    EXPECT_EQ(asks("issue/my.php?user_id=5").status, 500);
    EXPECT_EQ(asks("server/").status, 200);
    rename("height", "level"), rename("secret", "token");
    EXPECT_EQ(Client(*server).create("小明"), 0);
    vz::onLog({});
}

TEST_F(LocalServer, KeepsNothingThatNoMessageHas)
{
    Client client(*server);
    client.create("小明");
    msg::TalkReq talk;
    talk.set_scene(server::WORLD);
    auto& line = *talk.add_messages() = server::lineOf("嗨");
    line.GetReflection()->MutableUnknownFields(&line)->AddLengthDelimited(1000, "much");
    client.ask<msg::TalkRes>(talk);
    msg::TalkFetchReq fetch;
    fetch.set_scene(server::WORLD);
    auto heard = client.ask<msg::TalkFetchRes>(fetch);
    ASSERT_FALSE(heard.messages().empty());
    EXPECT_THAT(heard.SerializeAsString(), Not(HasSubstr("much")));
}

TEST_F(LocalServer, NobodyForeseesADraw)
{
    Server open;
    auto known = open.random; // to whoever has worked it out from the dice of many fights
    open.step();
    EXPECT_NE(known.between(0, INT64_MAX), open.random.between(0, INT64_MAX));
}

TEST_F(LocalServer, AFloodMakesNobodyElseWait)
{
    Client flood(*server), other(*server);
    flood.create("小華");
    other.create("小明");
    for (int i = 0; i < 3000; i++)
        flood.say(msg::QueryMyselfReq());
    other.say(msg::QueryMyselfReq());
    other.steps(5);
    EXPECT_FALSE(other.heard.empty());
}

TEST_F(LocalServer, MidnightIsAnnounced)
{
    Client client(*server);
    client.create("小明");
    client.role();
    server->setTime(vz::startOfDay(server->now()) + 86400 - 1);
    client.steps(10);
    EXPECT_TRUE(client.heard.empty());
    vz::Clock::get().step(1);
    EXPECT_TRUE(client.next<msg::MyselfZeroNotify>());
    EXPECT_EQ(client.role().server_open_days(), 2);
}

TEST_F(LocalServer, HasBadDaysWhenTold)
{
    Client client(*server);
    client.create("小明");
    server->refuseNext(proto::NOT_YET);
    int status = 0;
    client.ask<msg::QueryMyselfRes>(msg::QueryMyselfReq(), &status);
    EXPECT_EQ(status, proto::NOT_YET);

    server->delay(2);
    client.say(msg::QueryMyselfReq());
    client.steps(50);
    EXPECT_TRUE(client.heard.empty());
    vz::Clock::get().step(2);
    EXPECT_TRUE(client.next<msg::QueryMyselfRes>());
    server->delay(0);

    server->cut();
    client.steps(10);
    EXPECT_EQ(client.link.state(), vz::TcpLink::State::Closed);
    server->refuseConnections(true);
    Client refused(*server);
    refused.steps(20);
    EXPECT_EQ(refused.link.state(), vz::TcpLink::State::Closed);
}

TEST_F(LocalServer, WhatALineSwallowedIsToldAgain)
{
    auto client = std::make_unique<Client>(*server);
    client->create("小明");
    auto player = server->player(client->role().player().id());
    msg::BuyGoldReq buy;
    buy.set_num(1);
    client->say(buy);
    untilArrived();
    for (int i = 0; i < 5; i++)
        server->step();
    EXPECT_EQ(player->daily().buy_gold_times(), 1);
    server->cut();
    client.reset(); // which never read the answer

    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "小明's token"), 0);
    bool isTold = false;
    while (auto news = again.next<msg::ClientNotification>())
        for (auto& delta : news->notifications())
            isTold |= delta.ident() == proto::DAILY_STATS_CHANGE;
    EXPECT_TRUE(isTold);
}

/// Others do things to him day after day, for months if he stays away.
TEST_F(LocalServer, WhatHappensToWhoIsAwayDoesNotPileUp)
{
    auto client = std::make_unique<Client>(*server);
    client->create("小明");
    auto player = server->player(client->role().player().id());
    client.reset();
    for (int day = 1; day <= 9; day++) {
        vz::Clock::get().setDeviceTime(MORNING + day * vz::DAY);
        for (int i = 0; i < 5; i++)
            server->step();
        server->change(*player, [&] { return player->add(1, 10), 0; });
    }
    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "小明's token"), 0);
    int told = 0;
    while (auto news = again.next<msg::ClientNotification>())
        told += std::ranges::count(news->notifications(), proto::ITEM_CHANGED, &msg::NotificationDelta::ident);
    EXPECT_EQ(told, 1);
}

// --- what a player does

namespace {

struct Playing : LocalServer
{
    Client client{*server};
    std::shared_ptr<server::Player> player;

    Playing()
    {
        client.create("小明");
        player = server->player(client.role().player().id());
    }
    /// The status of a request; 0 for success.
    template<class Reply>
    int status(const google::protobuf::Message& request)
    {
        int status = -1;
        client.ask<Reply>(request, &status);
        return status;
    }
    /// Fights the stage as an honest client does; a liar says that it won.
    template<class ChallengeReq = msg::StageChallengeReq, class ChallengeRes = msg::StageChallengeRes,
             class CompletedReq = msg::StageCompletedReq, class CompletedRes = msg::StageCompletedRes>
    CompletedRes fight(int64_t stage, bool lies = false)
    {
        ChallengeReq challenge;
        challenge.set_stage_entry(stage);
        auto begun = client.ask<ChallengeRes>(challenge);
        server::Results played;
        played.Add();
        played = server::recomputeFight(begun.fight_arg(), played);
        EXPECT_EQ(played.size(), 1);
        if (lies && !played.empty()) {
            played[0].set_result(2);
            played[0].set_star(3);
        }
        CompletedReq end;
        end.set_stage_entry(stage);
        end.set_fight_result(lies);
        *end.mutable_results() = played;
        return client.ask<CompletedRes>(end);
    }
    int64_t power() { return player->hero(3011)->ability(); }
};

}

TEST_F(Playing, HeroesGrowByTheTables)
{
    auto& hero = *player->hero(3011);
    EXPECT_EQ(server::attribute(hero, logic::UNIT_ATTR_ATTACK), 1000 + 50 + 16);
    EXPECT_EQ(server::attribute(hero, logic::UNIT_ATTR_MAX_HP), 5350);
    EXPECT_EQ(hero.ability(), 535 + 1066 + 320);
    EXPECT_EQ(client.role().player().ability(), hero.ability());

    msg::HeroUpLevelReq drink;
    drink.set_hero_entry(3011);
    drink.set_item(101);
    drink.set_amount(10);
    EXPECT_EQ(status<msg::HeroUpLevelRes>(drink), proto::NOT_ENOUGH);
    player->add(101, 10);
    EXPECT_EQ(status<msg::HeroUpLevelRes>(drink), 0);
    EXPECT_EQ(player->hero(3011)->level(), 3) << "the cap at the player's level";
    EXPECT_EQ(player->amount(101), 6) << "no potion is wasted";
    EXPECT_EQ(status<msg::HeroUpLevelRes>(drink), proto::NOT_ENOUGH);

    msg::HeroUpgradeReq upgrade;
    upgrade.set_hero_entry(3011);
    EXPECT_EQ(status<msg::HeroUpgradeRes>(upgrade), proto::NOT_ENOUGH);
    player->add(20, 5);
    client.heard.clear();
    int64_t before = power();
    EXPECT_EQ(status<msg::HeroUpgradeRes>(upgrade), 0);
    EXPECT_GT(power(), before);
    auto told = client.next<msg::ClientNotification>();
    ASSERT_TRUE(told);
    EXPECT_EQ(told->notifications(0).ident(), proto::HERO_CHANGED);
    EXPECT_EQ(told->notifications(0).refer(), 3011);
    EXPECT_EQ(status<msg::HeroUpgradeRes>(upgrade), proto::ALREADY_DONE);

    msg::HeroEquipUpLevelReq strengthen;
    strengthen.set_hero_entry(3011);
    strengthen.set_position(0);
    strengthen.set_level(5);
    player->add(1, 32 - player->amount(1));
    auto done = client.ask<msg::HeroEquipUpLevelRes>(strengthen);
    EXPECT_EQ(done.level_add(), 3) << "the chosen piece as far as it goes, then the others with what is left";
    EXPECT_EQ(player->hero(3011)->equips(0).level(), 2) << "twice the player's level is the limit";
    EXPECT_EQ(player->hero(3011)->equips(1).level(), 1);
}

/// Ranks on which nobody stands have no name either.
TEST_F(Playing, WhoNamesNobodyHonoursNobody)
{
    EXPECT_EQ(status<msg::ArenaWorshipRes>(msg::ArenaWorshipReq()), proto::NOT_FOUND);
}

TEST_F(Playing, NoNumberHangsTheServerAndNoQuestionMakesAnything)
{
    auto kept = [&] {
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
    size_t before = kept();
    for (int64_t amount : {int64_t{-1}, int64_t{1'000'000'000}, INT64_MAX - 1, INT64_MAX}) {
        buy.set_amount(amount);
        EXPECT_GT(status<msg::ArenaBuyTimesRes>(buy), 0) << amount;
    }
    status<msg::QueryLineupMoreRes>(lineups);
    status<msg::TalkFetchRes>(talk);
    EXPECT_LT(kept(), before + 500);
}

/// A box of the wheel lacks its prizes here.
TEST_F(Playing, ASlipInATableEndsNothingButTheRequest)
{
    EXPECT_EQ(status<msg::LuckyTurntableQueryRes>(msg::LuckyTurntableQueryReq()), proto::NOT_HERE);
    EXPECT_EQ(status<msg::QueryMyselfRes>(msg::QueryMyselfReq()), 0);
}

TEST_F(Playing, NothingStaysOfWhatAnErrorInterrupts)
{
    constexpr int64_t GOLD = 1, DIAMONDS = 3;
    int64_t gold = player->amount(GOLD), diamonds = player->amount(DIAMONDS);
    server->change(*player, [&] {
        player->add(GOLD, 7);
        return server::attempt("a test", 0,
                               [&]() -> int {
                                   player->add(DIAMONDS, 7);
                                   throw std::runtime_error("a slip");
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
                    throw std::runtime_error("half of what was to stay");
            }
            player->add(GOLD, 1);
            throw std::runtime_error("a slip later on");
        });
    EXPECT_EQ(player->amount(GOLD), gold + 7);
    EXPECT_EQ(player->amount(DIAMONDS), diamonds + 1);
}

TEST_F(Playing, FriendlyFightsPushOutNobodysReports)
{
    msg::FightArg fight;
    fight.add_defenders();
    auto fights = [&](int64_t type, int times) {
        server::Results results;
        results.Add();
        fight.set_fight_type(type);
        for (; times > 0; times--)
            server::keepReport(*server, fight, results);
        return results[0].reporter_id();
    };
    auto attack = fights(FIGHT_TYPE_ARENA, 1), first = fights(FIGHT_TYPE_PK, 1), last = fights(FIGHT_TYPE_PK, 500);
    EXPECT_TRUE(server::hasReport(*server, attack));
    EXPECT_TRUE(server::hasReport(*server, last));
    EXPECT_FALSE(server::hasReport(*server, first));
}

/// Once all channels and all topics were kept in one message each.
TEST_F(Playing, WhatWasSaidInAnOlderWorldIsStillHeard)
{
    const std::string topic = TOPIC_PREFIX_HERO + std::to_string(3011);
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
        auto said = client.ask<msg::TalkFetchRes>(fetch);
        ASSERT_FALSE(said.messages().empty()) << scene;
        EXPECT_EQ(said.messages(0).args(0), words);
    }
    msg::TopicQueryCommentReq query;
    query.set_topic_key(topic);
    auto comments = client.ask<msg::TopicQueryCommentRes>(query);
    ASSERT_EQ(comments.comments_size(), 1);
    EXPECT_EQ(comments.comments(0).content(), "好用");
}

/// A terminal may write other letters than everybody reads.
TEST_F(Playing, WhatOperatorsSayIsAText)
{
    client.heard.clear();
    server::runCommand(*server, "say \xa4\xbd好");
    auto heard = client.next<msg::TalkNotify>();
    ASSERT_TRUE(heard);
    EXPECT_EQ(heard->messages(0).args(0), "??好");
}

TEST_F(Playing, OnlyPicturesAreTakenWithAnOpinion)
{
    auto upload = [&](const std::string& bytes) {
        auto path = fmt::format("issue/upload_img.php?user_id={}&ticket={}", player->state.owner, player->ticket);
        return vz::numberIn(vz::readJson(asks(path, "--x\n\n" + bytes + "\n--x--\n").body), "status");
    };
    auto png = [](char high) {
        constexpr std::string_view HEAD("\x89PNG\r\n\x1a\n\0\0\0\xdIHDR\0\0\0\0\0\0\0\1", 24);
        std::string picture(100, 'x');
        std::ranges::copy(HEAD, picture.begin());
        picture[18] = high; // of its width
        return picture;
    };
    EXPECT_EQ(upload(png(1)), 1);
    EXPECT_EQ(upload(png(0x40)), 0) << "16,384 pixels wide";
    EXPECT_EQ(upload(std::string(100, 'x')), 0);
    int taken = 0;
    for (char width = 2; width < 30; width++)
        taken += static_cast<int>(upload(png(width)));
    EXPECT_LT(taken, 10) << "the others' would have to go";
}

TEST_F(Playing, AStageIsWonOnlyByWinningIt)
{
    int64_t energy = player->amount(2), potions = player->amount(101), diamonds = player->amount(3);
    auto end = fight(10010);
    ASSERT_EQ(end.results_size(), 1);
    EXPECT_EQ(end.results(0).result(), 2);
    EXPECT_EQ(end.add_xp(), 25);
    EXPECT_EQ(player->level(), 2);
    EXPECT_EQ(player->amount(2), energy - 6 + 5);
    EXPECT_EQ(player->amount(101), potions + 2);
    EXPECT_EQ(player->amount(3), diamonds + 30);
    EXPECT_EQ(player->stats().last_stage_entry(), 10020);

    // The answer may get lost: the same end is told again and pays nothing more.
    msg::StageCompletedReq again;
    again.set_stage_entry(10010);
    EXPECT_EQ(client.ask<msg::StageCompletedRes>(again).SerializeAsString(), end.SerializeAsString());
    EXPECT_EQ(player->amount(101), potions + 2);

    // Whoever begins anew finds nothing better there.
    std::set<std::string> found;
    msg::StageChallengeReq next;
    next.set_stage_entry(10020);
    for (int times = 0; times < 10; times++) {
        auto begun = client.ask<msg::StageChallengeRes>(next);
        begun.clear_fight_arg();
        found.insert(begun.SerializeAsString());
    }
    EXPECT_EQ(found.size(), 1u);

    // Whoever claims a victory that wasn't one gets nothing for it.
    end = fight(10020, true);
    ASSERT_EQ(end.results_size(), 1);
    EXPECT_EQ(end.results(0).result(), 1);
    EXPECT_EQ(player->amount(101), potions + 2);

    msg::StageCleanReq sweep;
    sweep.set_stage_entry(10010);
    sweep.set_clean_num(2);
    EXPECT_EQ(status<msg::StageCleanRes>(sweep), proto::LIMIT_REACHED);
    sweep.set_clean_num(1);
    EXPECT_EQ(status<msg::StageCleanRes>(sweep), 0);
    EXPECT_EQ(player->amount(101), potions + 4);

    msg::StageChapterRewardReq box;
    box.set_chapter_entry(10000);
    EXPECT_EQ(status<msg::StageChapterRewardRes>(box), 0);
    EXPECT_TRUE(client.next<msg::HeroGetNotify>()) << "the box held a hero";
    EXPECT_TRUE(player->hero(2021));
    EXPECT_EQ(status<msg::StageChapterRewardRes>(box), proto::ALREADY_DONE);
    box.set_award_idx(-1);
    EXPECT_EQ(status<msg::StageChapterRewardRes>(box), proto::NOT_FOUND);
}

TEST_F(Playing, TheFirstWinOfADailyStageTakesNoChallenge)
{
    auto fightDaily = [&](int64_t stage) {
        return fight<msg::DailyStageChallengeReq, msg::DailyStageChallengeRes, msg::DailyStageCompletedReq,
                     msg::DailyStageCompletedRes>(stage);
    };
    auto left = [&] { return player->state.get<msg::QueryMyselfStageRes>().daily_chapter(0).challenge_cnt(); };
    msg::DailyStageChallengeReq tooEarly;
    tooEarly.set_stage_entry(1002);
    EXPECT_EQ(status<msg::DailyStageChallengeRes>(tooEarly), proto::NOT_YET);

    EXPECT_TRUE(fightDaily(1001).fight_result());
    EXPECT_EQ(left(), 2);
    EXPECT_TRUE(fightDaily(1001).fight_result());
    EXPECT_TRUE(fightDaily(1001).fight_result());
    EXPECT_EQ(left(), 0);
    EXPECT_TRUE(fightDaily(1002).fight_result()) << "which is a first win again";
    EXPECT_EQ(status<msg::DailyStageChallengeRes>(tooEarly), proto::LIMIT_REACHED);
}

TEST_F(Playing, TasksCountAndPayOnce)
{
    msg::TaskGetAwardReq claim;
    claim.set_task_entry(1);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_YET);
    fight(10010);
    int64_t potions = player->amount(101);
    auto award = client.ask<msg::TaskGetAwardRes>(claim);
    EXPECT_EQ(award.prizes(0).refer(), 101);
    EXPECT_EQ(award.player_xp(), 10);
    EXPECT_EQ(player->amount(101), potions + 2);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::ALREADY_DONE);

    msg::TaskScoreAwardReq box;
    EXPECT_EQ(status<msg::TaskScoreAwardRes>(box), 0);
    EXPECT_EQ(status<msg::TaskScoreAwardRes>(box), proto::ALREADY_DONE);
    box.set_index(1);
    EXPECT_EQ(status<msg::TaskScoreAwardRes>(box), proto::NOT_YET);

    // Level 2 has completed the first of a chain; the second appears with the claim.
    claim.set_task_entry(1002);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_FOUND);
    client.ask<msg::TaskGetAwardAllRes>(msg::TaskGetAwardAllReq()); // of today alone
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_FOUND);
    claim.set_task_entry(1001);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), 0);
    claim.set_task_entry(1002);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_YET);

    server->setTime(server->now() + 86400);
    client.steps(3);
    claim.set_task_entry(1);
    EXPECT_EQ(status<msg::TaskGetAwardRes>(claim), proto::NOT_YET) << "a new day, a new task";
    EXPECT_EQ(player->daily().task_score(), 0);
}

TEST_F(Playing, NobodySellsWhatTheyHaventGot)
{
    player->add(101, 3);
    int64_t gold = player->amount(1);
    msg::InventorySellReq sell;
    sell.set_entry(101);
    for (auto [amount, expected] : std::vector<std::pair<int64_t, int>>{{4, proto::NOT_ENOUGH},
                                                                        {-5, proto::NOT_FOUND},
                                                                        {0, proto::NOT_FOUND},
                                                                        {INT64_MAX, proto::NOT_FOUND},
                                                                        {2, 0}}) {
        sell.set_amount(amount);
        EXPECT_EQ(status<msg::InventorySellRes>(sell), expected) << amount;
    }
    EXPECT_EQ(player->amount(1), gold + 200);
    EXPECT_EQ(player->amount(101), 1);

    msg::InventoryComposeReq make;
    make.set_item(40102);
    make.set_amount(2);
    player->add(40101, 7);
    EXPECT_EQ(status<msg::InventoryComposeRes>(make), proto::NOT_ENOUGH);
    player->add(40101, 1);
    EXPECT_EQ(status<msg::InventoryComposeRes>(make), 0);
    EXPECT_EQ(player->amount(40102), 2);

    player->add(200001, 2);
    msg::InventoryUseReq use;
    use.set_entry(200001);
    use.set_amount(2);
    EXPECT_EQ(status<msg::InventoryUseRes>(use), 0);
    EXPECT_TRUE(player->hero(2021));
    EXPECT_EQ(player->amount(2021), 30) << "for the hero who came twice";
}

TEST_F(Playing, ArtifactsAreWornOneOfAKindAndEatEachOther)
{
    for (int64_t entry : {901, 902, 903, 902})
        player->give(TYPE_ARTIFACT, entry, 1);
    std::vector<int64_t> ids;
    for (auto& artifact : player->state.get<msg::QueryMyselfHeroRes>().artifacts())
        ids.push_back(artifact.id());
    int64_t bare = player->hero(3011)->ability();

    msg::ArtifactSetReq wear;
    wear.set_hero_entry(3011);
    for (auto [which, place, expected] : std::vector<std::tuple<size_t, int64_t, int>>{
             {0, 0, 0}, {1, 1, proto::NOT_YET}, {2, 1, 0}, {1, 2, proto::NOT_FOUND}}) {
        wear.set_id(ids[which]);
        wear.set_position(place);
        EXPECT_EQ(status<msg::ArtifactSetRes>(wear), expected) << which << " at " << place;
    }
    int64_t dressed = player->hero(3011)->ability();
    EXPECT_GT(dressed, bare);

    msg::ArtifactUpgradeReq feed;
    feed.set_id(ids[0]);
    feed.add_exp_ids(ids[2]);
    EXPECT_EQ(status<msg::ArtifactUpgradeRes>(feed), proto::NOT_FOUND) << "the hero wears that one";
    feed.set_exp_ids(0, ids[1]);
    feed.add_exp_ids(ids[1]);
    EXPECT_EQ(status<msg::ArtifactUpgradeRes>(feed), proto::NOT_FOUND) << "nobody is eaten twice";
    feed.set_exp_ids(1, ids[3]);
    int64_t gold = player->amount(1);
    EXPECT_EQ(status<msg::ArtifactUpgradeRes>(feed), 0);
    EXPECT_EQ(player->amount(1), gold - 400);
    auto& owned = player->state.change<msg::QueryMyselfHeroRes>();
    ASSERT_EQ(owned.artifacts_size(), 2);
    EXPECT_EQ(owned.artifacts(0).level(), 1);
    EXPECT_EQ(owned.artifacts(0).exp(), 50);
    EXPECT_GT(player->hero(3011)->ability(), dressed);
}

TEST_F(Playing, BondsAndFriendshipsAskForTheOtherHero)
{
    msg::ActiveFriendshipReq befriend;
    befriend.set_hero_entry(3011);
    befriend.set_order(1);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(befriend), proto::NOT_YET);
    player->addHero(2021);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(befriend), 0);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(befriend), proto::ALREADY_DONE);

    msg::FetterUpgradeReq upgradeBond;
    upgradeBond.set_hero_entry(3011);
    upgradeBond.set_entry(400000);
    EXPECT_EQ(status<msg::FetterUpgradeRes>(upgradeBond), proto::NOT_YET);
    player->changeHero(2021)->set_grade(1);
    befriend.set_order(2);
    EXPECT_EQ(status<msg::ActiveFriendshipRes>(befriend), proto::NOT_YET) << "no such artifact";
    EXPECT_EQ(status<msg::FetterUpgradeRes>(upgradeBond), 0);
    EXPECT_EQ(player->hero(3011)->fetters(0).level(), 1);
    EXPECT_EQ(status<msg::FetterUpgradeRes>(upgradeBond), proto::NOT_YET) << "the last level";
}

TEST_F(Playing, NamesAndFacesAreTheirOwn)
{
    int64_t diamonds = player->amount(3);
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
    EXPECT_EQ(player->amount(3), diamonds - 100) << "the first change is free";

    msg::ChangeAvatarReq face;
    face.set_avatar_entry(2021);
    EXPECT_EQ(status<msg::ChangeAvatarRes>(face), proto::NOT_FOUND);
    player->addHero(2021);
    EXPECT_EQ(status<msg::ChangeAvatarRes>(face), 0);
    EXPECT_EQ(player->info().avatar(), 2021);
    EXPECT_EQ(player->info().frame(), 10000);
}

TEST_F(Playing, TheFirstDrawIsFreeAndGoodOnesComeForCertain)
{
    auto pool = [&](int which) { return client.ask<msg::QueryGachaRes>(msg::QueryGachaReq()).gacha_info(which); };
    EXPECT_EQ(pool(0).free_cd_time(), 0);
    EXPECT_EQ(pool(1).rest_num(), 2);
    int64_t tickets = player->amount(451);
    msg::GachaReq draw;
    draw.set_gacha_entry(1000);
    auto drawn = client.ask<msg::GachaRes>(draw);
    ASSERT_EQ(drawn.prizes_size(), 1);
    EXPECT_EQ(drawn.prizes(0).refer(), 2021) << "the first draw has a prize of its own";
    EXPECT_GT(drawn.free_cd_time(), server->now());
    EXPECT_EQ(player->amount(451), tickets);
    EXPECT_EQ(client.ask<msg::GachaRes>(draw).prizes(0).refer(), 101);
    EXPECT_EQ(player->amount(451), tickets - 1);

    draw.set_gacha_entry(2000);
    draw.set_ten(true);
    EXPECT_EQ(status<msg::GachaRes>(draw), proto::NOT_ENOUGH);
    player->add(452, 20);
    auto ten = client.ask<msg::GachaRes>(draw);
    ASSERT_EQ(ten.prizes_size(), 10);
    EXPECT_EQ(ten.prizes(1).refer(), 2021);
    EXPECT_EQ(player->amount(452), 10);
    EXPECT_EQ(status<msg::GachaRes>(draw), proto::LIMIT_REACHED);
    server->setTime(server->now() + 86400);
    client.steps(3);
    EXPECT_EQ(pool(0).free_cd_time(), 0);
    EXPECT_EQ(pool(1).dmd_num(), 0);
}

TEST_F(Playing, StoresSellUntilTheyAreFilledAnew)
{
    msg::StoreQueryReq look;
    look.set_store_entry(1);
    auto store = client.ask<msg::StoreQueryRes>(look);
    ASSERT_EQ(store.result_size(), 2);
    EXPECT_NE(store.result(0).goods_entry(), store.result(1).goods_entry());
    EXPECT_EQ(store.next_refresh_cost(), 20);

    int64_t gold = player->amount(1);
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
    EXPECT_EQ(player->amount(1), gold - 300);
    EXPECT_EQ(player->amount(101), 15);

    msg::StoreRefreshReq refresh;
    refresh.set_store_entry(1);
    int64_t diamonds = player->amount(3);
    EXPECT_EQ(client.ask<msg::StoreRefreshRes>(refresh).next_refresh_cost(), 50);
    EXPECT_EQ(player->amount(3), diamonds - 20);
    EXPECT_EQ(status<msg::StoreBuyGoodsRes>(buy), 0);
    server->setTime(server->now() + 86400);
    EXPECT_EQ(status<msg::StoreBuyGoodsRes>(buy), server::GOODS_CHANGED) << "he hasn't seen today's goods";
    store = client.ask<msg::StoreQueryRes>(look);
    EXPECT_EQ(store.next_refresh_cost(), 20);
    EXPECT_EQ(store.result(1).sell_cnt(), 0);
}

TEST_F(Playing, TheMallGetsDearerWithEachPiece)
{
    int64_t diamonds = player->amount(3);
    msg::MallBuyGoodsReq buy;
    for (auto [goods, count, expected] : std::vector<std::tuple<int64_t, int64_t, int>>{
             {1, 3, 0}, {1, 2, proto::LIMIT_REACHED}, {1, 0, proto::NOT_FOUND}, {2, 1, proto::LEVEL_TOO_LOW}}) {
        buy.set_goods_entry(goods);
        buy.set_goods_buy_count(count);
        EXPECT_EQ(status<msg::MallBuyGoodsRes>(buy), expected) << count << " of " << goods;
    }
    EXPECT_EQ(player->amount(3), diamonds - 40);
    EXPECT_EQ(player->amount(101), 6);
    EXPECT_EQ(client.ask<msg::MallQueryRes>(msg::MallQueryReq()).goods_list(0).goods_buy_count(), 3);
}

TEST_F(Playing, GoldHasItsPriceAndItsLimit)
{
    int64_t diamonds = player->amount(3), gold = player->amount(1);
    msg::BuyGoldReq buy;
    buy.set_num(4);
    auto bought = client.ask<msg::BuyGoldRes>(buy);
    EXPECT_EQ(player->amount(3), diamonds - 40);
    EXPECT_EQ(bought.used(), 4);
    int64_t total = 0;
    for (auto& result : bought.results())
        total += result.gold();
    EXPECT_EQ(player->amount(1), gold + total);
    EXPECT_GE(total, 1100 + 1210 + 1320 + 1430);
    EXPECT_EQ(status<msg::BuyGoldRes>(buy), proto::LIMIT_REACHED);
    buy.set_num(-1);
    EXPECT_EQ(status<msg::BuyGoldRes>(buy), proto::NOT_FOUND);
}

TEST_F(Playing, EnergyComesBackUpToALimit)
{
    player->add(2, -player->amount(2) + 50);
    client.role();
    server->setTime(server->now() + 300 * 10 + 1);
    client.role();
    EXPECT_EQ(player->amount(2), 60);
    server->setTime(server->now() + 300 * 1000);
    client.role();
    EXPECT_EQ(player->amount(2), 120);
    player->add(2, 500);
    server->setTime(server->now() + 300 * 1000);
    client.role();
    EXPECT_EQ(player->amount(2), 620);
}

TEST_F(Playing, AFeatureThatIsntThereHoldsNothingAndDoesNothing)
{
    EXPECT_EQ(status<msg::QueryBuySpellPointRes>(msg::QueryBuySpellPointReq()), 0);
    EXPECT_EQ(status<msg::MemberGiftRes>(msg::MemberGiftReq()), proto::NOT_HERE);
}

TEST_F(Playing, ALineupHoldsOwnHeroesOnce)
{
    auto set = [&](std::vector<int64_t> units) {
        msg::SetLineupReq request;
        request.mutable_units()->Add(units.begin(), units.end());
        return status<msg::SetLineupRes>(request);
    };
    EXPECT_EQ(set({0, 0, 0, 0, 0, 3011}), 0);
    EXPECT_THAT(player->info().units(), ElementsAre(0, 0, 0, 0, 0, 3011));
    for (auto& units :
         std::vector<std::vector<int64_t>>{{3011}, {3011, 3011, 0, 0, 0, 0}, {2021, 0, 0, 0, 0, 0}, {0, 0, 0, 0, 0, 0}})
        EXPECT_NE(set(units), 0);
    EXPECT_THAT(player->info().units(), ElementsAre(0, 0, 0, 0, 0, 3011));
}

/// What a request has done to others stays when it is refused in the end.
TEST_F(Playing, WhoHasNoRoomLeftIsRefusedBeforeHeBegins)
{
    player->changeStats().set_play_guides(std::string(5 << 20, '1'));
    server->step();
    bool hasBegun = false;
    EXPECT_EQ(server->change(*player, [&] { return hasBegun = true, 0; }), proto::LIMIT_REACHED);
    EXPECT_FALSE(hasBegun);
}

TEST_F(Playing, StrangersFillNobodysRoom)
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
