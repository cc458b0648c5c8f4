#include "app/manager/screens/login.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Dialogs.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/WaitLoading.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/recruit.h"
#include "app/manager/screens/store.h"
#include "app/manager/service.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/login/ServerDirectory.h"
#include "app/models/login/version.h"
#include "app/rules/protocol.h"
#include "app/views/login/RepairLocalErrorPanel.h"
#include "message/campaign.pb.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "message/player.pb.h"
#include "message/store.pb.h"
#include "player.h"
#include "save/save.pb.h"
#include "server/chat.h"
#include "table/items.pb.h"
#include "vz/Clock.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/HttpServer.h"
#include "vz/Json.h"
#include "vz/Pictures.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include <filesystem>
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

/// Any picture that the build has made.
const std::string PICTURE = vz::programFolder() + "/art/pictures/ui/login_logo.png";

constexpr int64_t START_GOLD = 20000; // of a new player

size_t count(const std::string& text, std::string_view part)
{
    size_t found = 0;
    for (size_t at = 0; (at = text.find(part, at)) != std::string::npos; at += part.size())
        found++;
    return found;
}

bool isInGame()
{
    return app.scene->getTopViewName() != LOGIN_SCENE;
}

/// Records the times of all sign-in attempts, in seconds.
struct Attempts : vz::Owner
{
    std::vector<int> seconds;

    explicit Attempts(Player& player)
    {
        double begin = vz::Clock::get().now();
        player.onLogLine = [this, begin](std::string_view line) {
            if (line == "report xj_16 login")
                seconds.push_back(static_cast<int>(vz::Clock::get().now() - begin + .5));
        };
    }
};

}

// --- the first screen

TEST(Login, CreatesAnAccountAndEntersTheGame)
{
    Player player({.signsIn = false});
    player.waitsFor([&] { return player.sees("帳號登錄"); });
    player.taps("立即登錄");
    EXPECT_TRUE(player.sees("請先輸入帳號"));
    player.types("小華").taps("立即登錄").tapsPicture("ui/close");
    auto before = vz::Clock::get().now();
    player.taps("進入遊戲").waitsFor(isInGame);
    EXPECT_LT(vz::Clock::get().now() - before, 6);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), START_GOLD);
    EXPECT_GT(app.roleModel->getHeroCount(), 0);
    EXPECT_EQ(count(player.logged(), "GameplayReq req"), 1);
    EXPECT_EQ(vz::Storage::get().getItem("username"), "小華");
}

TEST(Login, AcceptsAnyAccountName)
{
    std::string endless;
    for (int i = 0; i < 40; i++)
        endless += "燈";
    for (auto& name : {std::string("  "), endless}) {
        Player player({.signsIn = false});
        player.waits(2).types(name).taps("立即登錄").tapsPicture("ui/close").taps("進入遊戲").waitsFor(isInGame);
    }
}

/// The device must save the account's secret. Without it the player couldn't sign in again.
TEST(Login, StopsWhenTheDeviceCannotSave)
{
    std::string home = testing::TempDir() + "full_device", settings = home + "/settings.json";
    std::filesystem::remove_all(home);
    std::filesystem::create_directories(settings + ".new/in the way");
    {
        Player player({.signsIn = false, .home = home});
        player.waits(2).types("小華").taps("立即登錄").tapsPicture("ui/close").taps("進入遊戲").waits(2);
        EXPECT_TRUE(player.sees("存不了東西")) << player.reads();
        EXPECT_FALSE(player.server->playerOf("小華"));
        std::filesystem::remove_all(settings + ".new");
        player.taps("確定").waitsFor(isInGame);
        EXPECT_THAT(vz::readFile(settings).value_or(""), HasSubstr("device_secret"));
    }
    std::filesystem::remove_all(home);
}

TEST(Login, ShowsTheVideoNoticeOnlyAtTheFirstStart)
{
    Player player({.signsIn = false});
    auto isNoticed = [&] { return player.sees("视频目前只支持IOS和ANDROID平台"); };
    vz::Storage::get().setItem("cgPlayed", false);
    player.restartsGame();
    EXPECT_TRUE(isNoticed());
    player.waits(1);
    EXPECT_FALSE(isNoticed());
    player.waitsFor([&] { return player.sees("帳號登錄"); });
    player.restartsGame();
    EXPECT_FALSE(isNoticed());
}

TEST(Login, ShowsWhyTheServerIsClosed)
{
    Player player({.signsIn = false});
    player.waits(2).types("小華").taps("立即登錄").tapsPicture("ui/close");
    using server::Server;
    for (auto [status, reason] : {std::pair(Server::IN_REPAIR, "正在維護"), {Server::NOT_OPEN_YET, "還沒開放"}}) {
        player.server->status = status;
        player.taps("進入遊戲");
        EXPECT_TRUE(player.sees(reason)) << player.reads();
        player.taps("確定").waits(2);
        EXPECT_FALSE(isInGame());
    }
    player.server->status = Server::OPEN;
    player.taps("進入遊戲").waitsFor(isInGame);
}

TEST(Login, RetriesToLoadTheServerList)
{
    Player player({.signsIn = false});
    setWebService("http://127.0.0.1:1/");
    player.restartsGame().waitsFor([&] { return player.sees("获取服务器列表失败[4|0]"); });
    player.taps("確定").waitsFor([&] { return player.sees("获取服务器列表失败[4|0]"); });
    setWebService(player.server->httpAddress());
    player.taps("確定").waitsFor([&] { return player.sees("帳號登錄"); });
}

TEST(Login, RetriesAfterALostConnection)
{
    for (int snapshots = 0; snapshots <= 4; snapshots++) {
        Player player({.signsIn = false});
        player.waits(2).types("小華").taps("立即登錄").tapsPicture("ui/close");
        vz::Owner listener;
        int received = 0;
        bool isCut = false;
        auto cut = [&] {
            if (received++ == snapshots && !std::exchange(isCut, true))
                app.sockets->disconnect(SOCKET_GAME);
        };
        listener.listen(app.sockets->events, EVENT_DATA, [&](const Reply& reply) {
            if (reply.body.GetTypeName().find("QueryMyself") != std::string::npos || received == 0)
                cut();
        });
        player.taps("進入遊戲").waits(3);
        EXPECT_TRUE(isCut);
        if (!isInGame())
            player.taps("確定").waitsFor(isInGame);
        EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), START_GOLD) << snapshots;
        EXPECT_GT(app.roleModel->getHeroCount(), 0) << snapshots;
        EXPECT_FALSE(app.roleModel->getTasks().empty()) << snapshots;
    }
}

/// Another tap would begin the login anew, and on such a line it would never end.
TEST(Login, CoversItsButtonsUntilASlowServerHasReplied)
{
    Player player({.signsIn = false});
    player.waits(2).types("小華").taps("立即登錄").tapsPicture("ui/close");
    player.server->delay(4);
    player.taps("進入遊戲").waits(11);
    EXPECT_TRUE(app.waitLoading->isShown());
    player.waitsFor(isInGame);
}

TEST(Login, SortsServersAndSelectsOne)
{
    Player player({.signsIn = false});
    player.waits(2);
    int64_t now = vz::Clock::get().serverTime();
    auto& user = *app.userModel;
    auto numbers = [&] {
        std::vector<int64_t> numbers;
        for (auto& server : user.getServers())
            numbers.push_back(server.open_new ? -server.number() : server.number());
        return numbers;
    };
    auto server = [&](int64_t number, int64_t days, bool recommended = false, int status = 1) {
        return ServerInfo::from({{"server_id", std::to_string(10010000 + number)},
                                 {"name", "晨光"},
                                 {"status", status},
                                 {"opentime", now - days * vz::DAY},
                                 {"is_recommend", recommended ? "1" : "0"}});
    };
    user.setServers({server(3, 9), server(1, 30, true), server(12, 2), server(5, 4)}, {});
    EXPECT_THAT(numbers(), ElementsAre(1, -12, 5, 3)) << "recommended servers first; negative: opened within two days";
    user.setServers({server(3, 9), server(1, 30), server(12, 8)}, {.servers = {10010001}});
    EXPECT_THAT(numbers(), ElementsAre(12, -3, 1)) << "no new one: the first that is open";
    EXPECT_EQ(user.getServers().back().status, ServerInfo::Maintenance);

    vz::Storage::get().removeItem("serverId");
    user.selectServer({10010003});
    EXPECT_EQ(user.getServerId(), 10010003);
    user.setSelectServer(user.getServers().front());
    user.selectServer({10010003});
    EXPECT_EQ(user.getServerId(), 10010012) << "the server played last";
    user.setServers({}, {.all = true});
    user.selectServer({10010003});
    EXPECT_EQ(user.getServerInfo(), nullptr);
    EXPECT_EQ(user.getUsername(), "");
}

TEST(Login, FiltersServersByOperatorSettings)
{
    Player player({.signsIn = false});
    auto countServers = [&] {
        app.userModel->setServers({}, {});
        ServerDirectory directory;
        std::string error = "?";
        directory.getServerList([&](auto& code) { error = code; });
        player.waitsFor([&] { return error != "?"; });
        return app.userModel->getServers().size();
    };
    constexpr int64_t OWN = 1001, OTHER = 1002; // operators; only the first one has a server
    EXPECT_EQ(countServers(), 1);
    app.adjustConfig = {{OTHER, 0}};
    EXPECT_EQ(countServers(), 0);
    app.adjustConfig.push_back({OWN, 500});
    EXPECT_EQ(countServers(), 1);
    EXPECT_EQ(app.userModel->getServers()[0].sortId, 10010501);
    app.adjustConfig = {{OTHER, 0}};
    app.PACK_TISHEN_MODE = true; // the list for an app store's review isn't filtered
    EXPECT_EQ(countServers(), 1);
    app.PACK_TISHEN_MODE = false;
    app.adjustConfig.clear();
    app.vantorsdk->isDevPlatform = true;
    EXPECT_EQ(countServers(), 1);
}

TEST(Login, ComparesVersionsByNumbers)
{
    EXPECT_EQ(compareVersions("1.2.3", "1.2.3"), 0);
    EXPECT_GT(compareVersions("1.3.0", "1.2.9"), 0);
    EXPECT_GT(compareVersions("1.10", "1.9.9"), 0);
    EXPECT_LT(compareVersions("1.2", "1.2.1"), 0);
    EXPECT_EQ(compareVersions("1.02", "1.2"), 0);
}

// --- publisher's SDK

namespace {

struct PhoneSdk : VantorSdk
{
    bool showLogin() override
    {
        app.events.dispatch(VANTOR_SDK_LOGINSUCCESS, {"u-77", "s3cret-ticket"});
        return true;
    }
    PhoneSdk() { platform = "android"; }
};

}

TEST(Login, NeverSavesOrLogsTheToken)
{
    auto home = std::filesystem::temp_directory_path() / "login-home";
    std::filesystem::remove_all(home);
    std::filesystem::create_directories(home);
    {
        Player player({.signsIn = false, .home = home, .sdk = std::make_shared<PhoneSdk>()});
        player.taps("確定").tapsPicture("ui/close").taps("進入遊戲").waitsFor(isInGame);
        EXPECT_EQ(player.server->players().begin()->first, "u-77");
        player.server->cut();
        player.waits(5).restartsServer(7).waits(10);
        EXPECT_TRUE(app.userModel->isLogin());
        EXPECT_THAT(player.logged(), Not(HasSubstr("s3cret")));
        EXPECT_THAT(*vz::readFile(player.worldFile()), Not(HasSubstr("s3cret")));
    }
    for (auto& file : std::filesystem::recursive_directory_iterator(home)) {
        EXPECT_THAT(vz::readFile(file.path()).value_or(""), Not(HasSubstr("s3cret"))) << file.path();
    }
    std::filesystem::remove_all(home);
}

/// The state that is loaded is the new day's already.
TEST(Login, HappensOnceOnANewDay)
{
    Player player;
    player.restartsGame().server->setTime(player.server->now() + vz::DAY);
    Attempts attempts(player);
    player.signsIn().waits(12);
    EXPECT_EQ(attempts.seconds.size(), 1);
}

/// The player signs in on another device while the game loads here. It must not go on without a connection.
TEST(Login, StartsAnewWhenItIsEndedWhileTheGameLoads)
{
    Player player;
    player.restartsGame().waits(2).tapsPicture("ui/close").taps("進入遊戲");
    player.waitsFor([] { return app.userModel->isLogin(); }).server->kick(proto::SIGNED_IN_ELSEWHERE);
    player.taps("確定").waits(1);
    EXPECT_FALSE(isInGame());
    player.signsIn();
}

TEST(Login, ReturnsToTheFirstScreenAfterSigningOut)
{
    Player player({.signsIn = false, .sdk = std::make_shared<PhoneSdk>()});
    player.taps("確定").tapsPicture("ui/close");
    EXPECT_EQ(app.userModel->getToken(), "s3cret-ticket");
    app.events.dispatch(VANTOR_SDK_LOGOUTGAME);
    EXPECT_EQ(app.userModel->getToken(), "");
    EXPECT_EQ(app.userModel->getUsername(), "");
    player.taps("進入遊戲").tapsPicture("ui/close").taps("進入遊戲").waitsFor(isInGame);
    app.events.dispatch(VANTOR_SDK_LOGOUTGAME);
    player.waits(1);
    EXPECT_FALSE(isInGame());
}

TEST(Login, QuitsWithoutTheSdk)
{
    auto sdk = std::make_shared<PhoneSdk>();
    sdk->isInitFail = true;
    Player player({.signsIn = false, .sdk = sdk});
    EXPECT_FALSE(player.waits(2).sees("進入遊戲"));
    EXPECT_THROW(player.taps("確定"), std::runtime_error) << "the game has ended";
}

TEST(Login, AsksAnOldClientToUpdate)
{
    Player player({.signsIn = false,
                   .sdk = std::make_shared<PhoneSdk>(),
                   .world = {.id = 10011001, .version = "1.0.1", .seed = 7}});
    player.taps("確定").tapsPicture("ui/close").taps("進入遊戲").waits(2);
    EXPECT_TRUE(player.sees("遊戲有新版本了"));
    EXPECT_FALSE(isInGame());
}

/// The player taps something just before the server stops. The question must not lie below the waiting sign.
TEST(Login, AsksAnOldClientToUpdateAfterTheServersUpdate)
{
    Player player({.signsIn = false, .sdk = std::make_shared<PhoneSdk>(), .world = {.id = 10011001, .seed = 7}});
    player.taps("確定").tapsPicture("ui/close").taps("進入遊戲").waitsFor(isInGame).waits(2);
    msg::BuyGoldReq buy;
    buy.set_num(1);
    app.sockets->send(SOCKET_GAME, buy);
    app._version = "0.9.9";
    player.restartsServer(7).waits(7);
    ASSERT_TRUE(player.sees("遊戲有新版本了"));
    player.taps("確定").waits(1);
    EXPECT_FALSE(isInGame());
}

// --- reconnecting

TEST(Reconnecting, HappensSilently)
{
    Player player;
    for (int snapshots = 0; snapshots <= 4; snapshots++) {
        vz::Owner listener;
        int received = 0;
        listener.listen(app.userModel->events, LOGIN_SUCCESS, [&] {
            if (++received == snapshots)
                player.server->cut();
        });
        player.server->cut();
        player.waits(12);
        EXPECT_TRUE(app.userModel->isLogin()) << snapshots;
        EXPECT_FALSE(app.waitLoading->isShown()) << snapshots;
        EXPECT_EQ(app.dialogs->getDialogOpened(), nullptr) << player.reads();
    }
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 5); });
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), START_GOLD + 5);
}

TEST(Reconnecting, ShowsNoOldLevelUpAgain)
{
    constexpr std::string_view GO_ON = "點一下畫面繼續";
    Player player({.level = 20});
    for (int64_t level : {21, 22}) {
        player.changes([&](server::Player& role) {
            while (role.level() < level)
                role.addExperience(500);
        });
        player.waits(3);
        while (player.sees(GO_ON))
            player.taps(GO_ON).waits(1);
        player.waits(3);
    }
    player.server->cut();
    player.waits(6);
    EXPECT_FALSE(player.sees(GO_ON));
}

TEST(Reconnecting, WorksAfterARestartOfTheServer)
{
    constexpr int64_t ARTIFACT = 25010, SPIRIT = 2323009, JEWEL = 2620203;
    Player player({.prepare = [](server::Player& role) {
        for (int i = 0; i < 2; i++) {
            role.give(TYPE_ARTIFACT, ARTIFACT, 1);
            role.give(TYPE_SPRITE, SPIRIT, 1);
            role.give(TYPE_ELEMENT_JEWEL, JEWEL, 1);
        }
    }});
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 5); });
    player.restartsServer(12).waits(8);
    EXPECT_TRUE(app.userModel->isLogin());
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 5); });
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), START_GOLD + 10);

    player.server->delay(3); // the changes don't arrive before the server ends
    player.waits(.1).changes([](server::Player& role) {
        role.add(ITEM_GOLD_ENTRY, 5), role.addHero(HERO_ENTRY_TALVO);
        role.changeHero(HERO_ENTRY_BRENO)->set_level(8);
        role.state.change<msg::QueryMyselfActivityRes>().mutable_tasks(0)->set_progress(77);
        role.state.change<msg::QueryMyselfActivityRes>().mutable_carnival(0)->set_progress(78);
        role.state.change<save::Letters>().clear_unread();
        auto& all = role.state.change<msg::QueryMyselfHeroRes>();
        all.mutable_artifacts(0)->set_hero_entry(HERO_ENTRY_BRENO);
        all.mutable_artifacts()->RemoveLast();
        all.mutable_element_sprite(0)->set_hero_entry(HERO_ENTRY_BRENO);
        all.mutable_element_sprite()->RemoveLast();
        all.mutable_element_jewel()->RemoveLast();
    });
    player.restartsServer(3).waits(8);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), START_GOLD + 15);
    EXPECT_TRUE(app.roleModel->getHeroByHeroEntry(HERO_ENTRY_TALVO));
    EXPECT_EQ(app.roleModel->getHeroByHeroEntry(HERO_ENTRY_BRENO)->level(), 8);
    auto& task = player.role().state.get<msg::QueryMyselfActivityRes>().tasks(0);
    EXPECT_EQ(app.roleModel->getTasks().at(task.entry()).progress(), 77);
    auto& carnival = player.role().state.get<msg::QueryMyselfActivityRes>().carnival(0);
    EXPECT_EQ(app.roleModel->getCarnivalByEntry(carnival.carnival_entry())->progress(), 78);
    EXPECT_EQ(app.roleModel->redDot(FUNCTION_EMAIL), 0);
    EXPECT_EQ(app.roleModel->getAllArtifacts().size(), 1U);
    EXPECT_EQ(app.roleModel->getArtifactByHeroEntry(HERO_ENTRY_BRENO).size(), 1U);
    EXPECT_EQ(app.roleModel->getElementSprites().size(), 1U);
    EXPECT_EQ(app.roleModel->getHeroElementSprites(HERO_ENTRY_BRENO).size(), 1U);
    EXPECT_EQ(app.roleModel->getElementJewels().size(), 1U);
}

/// The icon of what a new level has opened comes with the celebration of the level.
TEST(Reconnecting, ShowsNewFunctionsAfterARestartOfTheServer)
{
    Player player({.level = 19});
    player.server->delay(3); // the new level doesn't arrive before the server ends
    player.waits(.1).changes([](server::Player& role) { role.changeInfo().set_level(20); });
    player.restartsServer(3).waits(9);
    ASSERT_FALSE(player.sees("煥新坊"));
    vz::Stage::get().tap(vz::Stage::get().center());
    player.waits(4);
    EXPECT_TRUE(player.sees("煥新坊")) << player.reads();
}

/// The connection breaks again before the changes arrive.
TEST(Reconnecting, BringsMissedChangesAtTheNextAttempt)
{
    Player player;
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(1).changes([](server::Player& role) { role.changeHero(HERO_ENTRY_BRENO)->set_level(8); });
    player.server->refuseConnections(false);
    player.server->delay(2);
    player.waitsFor([&] { return !player.role().connection.expired(); });
    player.server->cut();
    player.server->delay(0);
    player.waits(15);
    EXPECT_EQ(app.roleModel->getHeroByHeroEntry(HERO_ENTRY_BRENO)->level(), 8);
}

/// Nothing arrives any more, as in a tunnel, and the server doesn't notice that.
TEST(Reconnecting, BringsWhatWasMissedInAMinuteOfSilence)
{
    Player player;
    auto dead = player.role().connection.lock();
    player.server->delay(1000);
    player.waits(1).changes([](server::Player& role) { role.changeHero(HERO_ENTRY_BRENO)->set_level(8); });
    player.waits(25);
    app.sockets->send(SOCKET_GAME, msg::QueryAvatarReq());
    player.server->refuseConnections(true);
    player.waits(37).changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 5); });
    player.server->refuseConnections(false);
    player.server->delay(0);
    player.waits(15);
    EXPECT_TRUE(app.userModel->isLogin());
    EXPECT_EQ(app.roleModel->getHeroByHeroEntry(HERO_ENTRY_BRENO)->level(), 8);
}

/// The last prize for returning players expires while the player has no connection.
TEST(Reconnecting, PutsOutTheDotOfReturningPlayers)
{
    Player player;
    app.roleModel->setHomeUIActivityRed(FUNCTION_CALLBACK, true);
    player.server->cut();
    player.waits(10);
    EXPECT_FALSE(app.roleModel->getHomeUIActivityRed(FUNCTION_CALLBACK));
}

/// If the server repeated all changes, a changed client could hold it up by signing in again and again.
TEST(Reconnecting, RepeatsALimitedNumberOfChanges)
{
    constexpr int MAXIMUM = 1000;
    Player player;
    for (int i = 0; i < MAXIMUM + 200; i++)
        player.server->change(player.role(), [&] { return player.role().add(ITEM_GOLD_ENTRY, 1), 0; });
    player.waits(1);
    int repeated = 0;
    vz::Owner listener;
    listener.listen(app.sockets->events, EVENT_DATA, [&](const Reply& reply) {
        repeated += dynamic_cast<const msg::ClientNotification*>(&reply.body) != nullptr;
    });
    player.server->cut();
    player.waits(8);
    EXPECT_LE(repeated, MAXIMUM);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), START_GOLD + MAXIMUM + 200);
}

TEST(Reconnecting, KeepsTheTrainingOfANewHero)
{
    Player player;
    int announced = 0;
    vz::Owner listener;
    listener.listen(app.events, NEW_HERO, [&] { announced++; });
    player.changes([](server::Player& role) { role.addHero(HERO_ENTRY_TALVO); }).waits(1);
    msg::TalentUpgradeConfirmRes training;
    training.set_hero_entry(HERO_ENTRY_TALVO);
    training.mutable_talent_info()->set_ability(20);
    player.changes([&](server::Player& role) {
        *role.changeHero(HERO_ENTRY_TALVO)->mutable_talent_info() = training.talent_info();
        role.send(training);
    });
    player.waits(1).server->cut();
    player.waits(8);
    EXPECT_EQ(app.roleModel->getHeroByHeroEntry(HERO_ENTRY_TALVO)->record.talent_info().ability(), 20);
    EXPECT_EQ(announced, 1);
}

/// The server's world is restored from a copy, so the client's state is newer than the server's. The player may not
/// even exist there.
TEST(Reconnecting, AsksForANewSignInToARestoredWorld)
{
    for (bool wasThere : {true, false}) {
        Player player({.signsIn = false});
        player.waits(2).types("小華").taps("立即登錄");
        std::string copy = player.worldFile() + ".copy";
        auto restartWithCopy = [&](const std::string& from, const std::string& to) {
            vz::Owner timer;
            timer.after(
                1, [&] { std::filesystem::copy_file(from, to, std::filesystem::copy_options::overwrite_existing); });
            player.restartsServer(3).waits(10);
        };
        if (wasThere)
            player.signsIn();
        restartWithCopy(player.worldFile(), copy);
        if (!wasThere)
            player.signsIn();
        EXPECT_TRUE(app.userModel->isLogin());
        player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 5); });
        restartWithCopy(copy, player.worldFile());
        player.taps("確定").signsIn();
        EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), START_GOLD);
    }
}

TEST(Reconnecting, GivesUpAfterSixAttempts)
{
    Player player;
    Attempts attempts(player);
    player.server->refuseConnections(true);
    player.server->cut();
    app.sockets->send(SOCKET_GAME, msg::QueryLineupMoreReq()); // the player waits for it, but has nothing to lose
    player.waits(4);
    EXPECT_TRUE(player.sees("等待重新連線"));
    player.waits(30);
    EXPECT_THAT(attempts.seconds, ElementsAre(0, 5, 10, 15, 20, 25));
    EXPECT_TRUE(player.sees("怎麼樣都連不上"));
    EXPECT_FALSE(player.sees("等待重新連線"));
    player.server->refuseConnections(false);
    player.taps("確定").signsIn();
}

/// A request that waits for the connection, such as the result of a fight, is still sent when the player tries again.
TEST(Reconnecting, LosesNothingAfterGivingUp)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 20});
    msg::BuyGoldReq buy;
    buy.set_num(1);
    player.server->refuseConnections(true);
    player.server->cut();
    app.sockets->send(SOCKET_GAME, buy);
    player.waits(40);
    ASSERT_TRUE(player.sees("怎麼樣都連不上"));
    player.taps("確定").waits(40).server->refuseConnections(false); // too early
    player.taps("確定").waits(3);
    EXPECT_EQ(player.role().daily().buy_gold_times(), 1);
    EXPECT_TRUE(isInGame());

    constexpr int64_t HERO = 1031;
    player.changes([](server::Player& role) { role.addHero(HERO); });
    msg::SetLineupReq lineup; // keeps nobody waiting
    lineup.set_lineup(LINEUP_TYPE_MAIN);
    for (int64_t unit : {HERO, 0L, 0L, 0L, 0L, 0L})
        lineup.add_units(unit);
    player.server->refuseConnections(true);
    player.server->cut();
    app.sockets->send(SOCKET_GAME, lineup);
    player.waits(40).server->refuseConnections(false);
    player.taps("確定").waits(3);
    ASSERT_TRUE(isInGame());
    EXPECT_EQ(player.role().info().units(0), HERO);
}

TEST(Reconnecting, LosesNothingDuringAnUpdateOfTheServer)
{
    Player player({.level = 20});
    vz::Owner timer;
    timer.after(5, [] {
        msg::BuyGoldReq buy;
        buy.set_num(1);
        app.sockets->send(SOCKET_GAME, buy);
    });
    player.restartsServer(600).taps("確定").waits(8);
    EXPECT_EQ(player.role().daily().buy_gold_times(), 1) << player.reads();
}

/// Requests during a lost connection or a new sign-in are done exactly once.
TEST(Reconnecting, SendsEachRequestOnce)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 20});
    msg::BuyGoldReq buy;
    buy.set_num(1);
    auto bought = [&] { return player.role().daily().buy_gold_times(); };
    ASSERT_EQ(bought(), 0);

    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(1);
    app.sockets->send(SOCKET_GAME, buy);
    player.server->refuseConnections(false);
    player.server->delay(.5);
    player.waitsFor([] { return app.userModel->isLogining() && app.sockets->isConnected(SOCKET_GAME); });
    app.sockets->send(SOCKET_GAME, buy); // a second tap
    buy.set_num(2);
    app.sockets->send(SOCKET_GAME, buy);
    player.waitsFor([] { return app.userModel->isLogin(); });
    player.waits(5);
    EXPECT_EQ(bought(), 3);
    player.server->cut();
    player.waits(10);
    EXPECT_EQ(bought(), 3);
}

/// A second tap could pay for something else, because the player doesn't see yet what the first one has done.
TEST(Reconnecting, TakesNoTapsUntilAPurchaseIsAnswered)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 20});
    msg::BuyGoldReq buy;
    buy.set_num(1);
    player.server->delay(1);
    app.sockets->send(SOCKET_GAME, buy);
    player.server->cut();
    player.waits(1).taps("背包");
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    player.waits(8).taps("背包");
    EXPECT_NE(app.scene->getTopViewName(), HOME_VIEW.name);
}

/// A screen sends its requests before the client notices that the connection is lost.
TEST(Reconnecting, LoadsAScreenOpenedMeanwhile)
{
    Player player({.level = 30});
    player.server->cut();
    player.opens(RECRUIT_VIEW, 1).waits(4);
    EXPECT_TRUE(player.sees("召喚1次")) << player.reads();
}

namespace {

struct BuyerModel : ModelBase
{
    int requests = 0, replies = 0, refusals = 0;

    BuyerModel()
    {
        onReply(&BuyerModel::onBought);
        onRefusal(&BuyerModel::onRefused);
    }
    void buy()
    {
        if (awaits<msg::BuyGoldReq>())
            return; // ignores a second tap
        ask(&msg::BuyGoldReq::set_num, 1);
        requests++;
    }
    void onBought(const msg::BuyGoldRes&) { replies++; }
    void onRefused() { refusals++; }
};

}

/// With random connection failures each request is answered or refused exactly once, and done at most once.
TEST(Reconnecting, AnswersEachRequestOnceDespiteRandomFailures)
{
    for (uint64_t seed = 1; seed <= 20; seed++) {
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 100000}},
                       .level = 20,
                       .prepare = [](server::Player& role) { role.changeInfo().set_vip(16); },
                       .world = {.seed = seed}});
        vz::Random random(seed);
        BuyerModel buyer;
        for (int i = 0; i < 60; i++) {
            double duration = random.real() * 8;
            switch (random.between(0, 9)) {
            case 0:
                player.server->cut();
                break;
            case 1:
                player.server->delay(duration / 4);
                break;
            case 2:
                player.server->refuseConnections(true);
                player.server->cut();
                player.waits(duration);
                buyer.buy();
                player.server->refuseConnections(false);
                player.waits(5);
                break;
            case 3:
                player.restartsServer(duration);
                buyer.buy();
                player.waits(5);
                break;
            default:
                buyer.buy();
            }
            player.waits(random.real());
        }
        player.server->delay(0);
        player.waits(40);
        ASSERT_TRUE(app.userModel->isLogin()) << seed << player.logged();
        EXPECT_EQ(buyer.requests, buyer.replies + buyer.refusals) << seed;
        auto bought = player.role().daily().buy_gold_times();
        EXPECT_EQ(bought, buyer.replies) << seed;
        EXPECT_LE(buyer.refusals, 2) << seed << ": only repeated losses may leave a request unanswered";
        EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), player.role().amount(ITEM_GOLD_ENTRY)) << seed;
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), player.role().amount(ITEM_DIAMOND_ENTRY)) << seed;
        EXPECT_EQ(app.roleModel->getDailyStats().buy_gold_times(), bought) << seed;
    }
}

TEST(Reconnecting, IsNotTriedAfterBeingDisconnectedForAReason)
{
    for (auto [reason, text] : {std::pair(1, "在別的地方登入"), {2, "伺服器正在維護"}, {7, "連線中斷了"}}) {
        Player player;
        Attempts attempts(player);
        player.server->kick(reason);
        player.waits(20);
        EXPECT_TRUE(player.sees(text)) << player.reads();
        EXPECT_THAT(attempts.seconds, ElementsAre());
        player.taps("確定").signsIn();
    }
}

TEST(Reconnecting, RetriesARefusedSignIn)
{
    Player player;
    player.server->cut();
    player.server->refuseNext(proto::NOT_HERE); // refuses the first request after the sign-in
    player.waits(10);
    EXPECT_TRUE(app.userModel->isLogin());
}

TEST(Reconnecting, LoadsTheNewDaysStateAtMidnight)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 20});
    msg::BuyGoldReq buy;
    buy.set_num(1);
    app.sockets->send(SOCKET_GAME, buy);
    player.waits(1);
    ASSERT_EQ(app.roleModel->getDailyStats().buy_gold_times(), 1);
    auto before = app.roleModel;
    bool refreshed = false;
    vz::Owner home;
    home.listen(app.events, REFRESH_HOME_LEFT_BTNS, [&] { refreshed = true; });

    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(1.5);
    EXPECT_EQ(app.roleModel, before) << "clients reload at different times";
    player.waits(12);
    EXPECT_NE(app.roleModel, before);
    EXPECT_EQ(app.roleModel->getDailyStats().buy_gold_times(), 0);
    EXPECT_GT(app.roleModel->getHeroCount(), 0);
    EXPECT_TRUE(refreshed);
    EXPECT_TRUE(player.sees("新的一天開始了"));
    player.taps("確定").changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 5); });
    EXPECT_FALSE(player.sees("新的一天")) << player.reads() << player.logged();
    EXPECT_FALSE(app.isZeroUpdate);

    player.server->cut(); // what was told yesterday isn't told again
    player.waits(8);
    auto& tasks = player.role().state.get<msg::QueryMyselfActivityRes>().tasks();
    for (auto& [entry, task] : app.roleModel->getTasks())
        EXPECT_EQ(task.progress(), std::ranges::find(tasks, entry, &msg::TaskRecord::entry)->progress()) << entry;
}

/// The new day closes all screens, and with them their open dialogs.
TEST(Reconnecting, ClosesOpenDialogsAtMidnight)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 30});
    player.opens(STORE_VIEW, 0).taps("150").waits(1);
    ASSERT_TRUE(player.sees("購買 5"));
    player.server->setTime(player.server->now() + vz::DAY);
    player.waitsFor([&] { return player.sees("新的一天"); }).taps("確定").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    EXPECT_FALSE(player.sees("購買 5")) << player.reads();
    EXPECT_FALSE(app.dialogs->getDialogOpened());
    player.tapsPicture("ui/close").waits(1).taps("背包"); // behind the day's notice; no dark layer is left
    EXPECT_EQ(app.scene->getTopViewName(), "BagView");
}

TEST(Reconnecting, GoesHomeAfterHalfAnHourInTheBackground)
{
    for (auto [seconds, isLong] : {std::pair(1800, false), {1801, true}}) {
        Player player({.level = 30});
        player.opens(STORE_VIEW, 0);
        app.chatModel->openChatDetailPanel();
        player.game->enterBackground();
        EXPECT_TRUE(app.isWaitKeyBack);
        vz::Clock::get().setDeviceTime(vz::Clock::get().deviceTime() + seconds);
        player.game->enterForeground();
        EXPECT_EQ(app.isBackgroundTimeOut, isLong);
        player.waits(.5);
        player.game->enterForeground();
        player.waits(.9);
        EXPECT_TRUE(app.isWaitKeyBack);
        player.waits(.2);
        EXPECT_FALSE(app.isWaitKeyBack);
        player.server->cut();
        player.waits(5);
        EXPECT_TRUE(app.userModel->isLogin());
        EXPECT_FALSE(app.isBackgroundTimeOut);
        EXPECT_EQ(app.scene->getTopViewName(), isLong ? HOME_VIEW.name : STORE_VIEW.name);
        EXPECT_EQ(player.sees("送出"), !isLong) << "the chat must be closed on the home screen";
    }
}

namespace {

struct Challenger : ModelBase
{
    explicit Challenger(int64_t stage)
    {
        onReply(&Challenger::fight);
        msg::StageChallengeReq request;
        request.set_stage_entry(stage);
        send(request);
    }
    void fight(const msg::StageChallengeRes& begun)
    {
        app.scene->pushView(BATTLE_VIEW, std::make_shared<FightParam>(FightParam{.fight_arg = begun.fight_arg()}));
    }
};

}

TEST(Reconnecting, KeepsTheCurrentFight)
{
    Player player;
    Challenger challenger(app.roleModel->getStages().begin()->first);
    auto isFighting = [] { return app.scene->getTopViewName() == BATTLE_VIEW.name; };
    player.waitsFor(isFighting);
    auto before = app.roleModel;
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(14);
    EXPECT_NE(app.roleModel, before);
    EXPECT_TRUE(app.userModel->isLogin());
    player.server->cut();
    player.waits(3);
    EXPECT_TRUE(isFighting());
    EXPECT_EQ(app.dialogs->getDialogOpened(), nullptr) << player.reads();
}

/// A server with too many connections sends newcomers away, and the next attempt succeeds.
TEST(Reconnecting, KeepsTheFightWhenTheServerWasFull)
{
    Player player;
    auto isFighting = [] { return app.scene->getTopViewName() == BATTLE_VIEW.name; };
    player.fights().waitsFor(isFighting).server->delay(.5);
    player.server->cut();
    player.waitsFor([] { return app.userModel->isLogining() && app.sockets->isConnected(SOCKET_GAME); });
    player.server->kick(proto::MAINTENANCE);
    player.waits(12);
    EXPECT_TRUE(app.userModel->isLogin());
    EXPECT_TRUE(isFighting());
}

TEST(Reconnecting, NoticesAMidnightWithoutConnection)
{
    Player player;
    player.server->refuseConnections(true);
    player.server->cut();
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(7);
    player.server->refuseConnections(false);
    player.waits(6);
    EXPECT_TRUE(player.sees("新的一天開始了"));
}

TEST(Reconnecting, LeavesNothingBehindAfterARestart)
{
    Player player;
    auto countObjects = [&] {
        player.restartsGame().waits(3);
        return std::tuple(vz::Node::alive(), vz::Clock::get().timers(), app.events.count(),
                          app.sockets->events.count());
    };
    auto first = countObjects();
    player.signsIn().waits(2);
    EXPECT_EQ(countObjects(), first);
}

// --- small dialogs

TEST(GiftCode, PaysOnceAndShowsThePrizes)
{
    Player player;
    player.opensPanel(EXCHANGE_AWARD_CODE_DIALOG).taps("確定");
    EXPECT_TRUE(player.sees("還沒輸入兌換碼"));
    player.waits(3).taps("請輸入兌換碼").types("晨灯").taps("確定").waits(.5); // in simplified letters
    EXPECT_TRUE(player.sees("×100")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 300);
    player.taps("確定").waits(3);
    vz::Stage::get().textInput()->erased();
    player.types("燈 ").taps("確定");
    EXPECT_TRUE(player.sees("這組兌換碼用過了")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 300);
}

TEST(Repair, ClearsTheCacheAndSwitchesTheDownloadServer)
{
    auto& storage = vz::Storage::get();
    Player player({.signsIn = false});
    player.waits(2).types("小華").taps("立即登錄").tapsPicture("ui/close");
    storage.setItem("version", "1.0.7");
    player.taps("幫助").taps("清除緩存");
    EXPECT_EQ(storage.getItem("version"), "");
    vz::Stage::get().tap({20, 20});
    EXPECT_TRUE(player.waits(1).sees("清除緩存")) << "a tap outside must not close it";
    player.tapsPicture("ui/close");
    EXPECT_FALSE(player.sees("清除緩存"));

    for (auto line : {"back", "main", "back"}) {
        vz::make<RepairLocalErrorPanel>()->open();
        player.taps("切換下載線路").waits(3);
        EXPECT_EQ(storage.getItem("updateDownURL"), line);
        player.tapsPicture("ui/close"); // closes the notices after the restart
    }
}

TEST(Repair, BackKeyAsksBeforeQuitting)
{
    Player player({.signsIn = false});
    player.waits(2).types("小華").taps("立即登錄").tapsPicture("ui/close");
    player.game->enterForeground();
    EXPECT_FALSE(player.goesBack().sees("退出遊戲嗎")) << "a press right after returning to the game is ignored";
    player.waits(1).goesBack().taps("取消").goesBack();
    EXPECT_THROW(player.taps("確定"), std::runtime_error) << "the game has ended";
}

TEST(Notices, AreLoadedWhenOpenedAndCached)
{
    auto home = std::filesystem::temp_directory_path() / "login-notices";
    std::filesystem::remove_all(home);
    std::filesystem::create_directories(home);
    std::vector<std::string> requests;
    vz::Json first = {{{"section_title", "歡迎"}, {"section_content", "第一則"}}};
    vz::HttpServer service(0, [&](const vz::HttpServer::Request& request) -> vz::HttpServer::Response {
        requests.push_back(request.path + request.value("id"));
        if (request.path == "/banner.png")
            return {200, *vz::readFile(PICTURE)};
        vz::Json list = {{{"title", "甲"}, {"id", 1}, {"banner", service.address() + "banner.png"}},
                         {{"title", "乙"}, {"id", 2}}};
        vz::Json data = request.path == "/getNoticeList/"
                            ? vz::Json{{"first", first}, {"list", list}}
                            : vz::Json{{{"section_title", "更新"}, {"section_content", "第二則"}}};
        return {200, vz::Json{{"data", data}}.dump()};
    });
    Player player({.home = home});
    setWebService(service.address());
    auto waitsForAnswers = [&](size_t count) {
        player.waitsFor([&] { return service.step(), requests.size() >= count && vz::Http::get().pending() == 0; });
    };
    app.scene->openPanel(NOTICE_DIALOG);
    waitsForAnswers(2);
    EXPECT_TRUE(player.sees("第一則"));
    EXPECT_TRUE(vz::Pictures::get().has(
        (home / "cache/noticeImg" / (vz::md5(service.address() + "banner.png") + ".jpg")).string()));
    player.taps("乙");
    waitsForAnswers(3);
    EXPECT_TRUE(player.sees("第二則"));
    player.taps("甲").waits(1);
    EXPECT_TRUE(player.sees("第一則"));
    EXPECT_THAT(requests, ElementsAre("/getNoticeList/", "/banner.png", "/getNoticeInfo/2"));
    std::filesystem::remove_all(home);
}

TEST(Notices, CanBeClosedWhileLoading)
{
    vz::HttpServer silent(0, [](auto&) { return vz::HttpServer::Response{200}; });
    Player player({.level = 20});
    setWebService(silent.address());
    app.scene->openPanel(NOTICE_DIALOG);
    player.waits(1);
    EXPECT_TRUE(app.waitLoading->isShown());
    player.goesBack().waits(1);
    EXPECT_FALSE(app.waitLoading->isShown());
}

TEST(Language, ChangesWithARestart)
{
    Player player;
    player.opensPanel(LANG_SET_DIALOG).taps("繁體中文").taps("確定");
    EXPECT_TRUE(isInGame()) << "the same language needs no restart";
    player.opensPanel(LANG_SET_DIALOG).taps("简体中文").taps("確定").waits(2);
    EXPECT_FALSE(isInGame());
    EXPECT_EQ(app.prefLang, "cn");
    EXPECT_TRUE(player.sees("公告")) << player.reads();
    player.tapsPicture("ui/close");
    EXPECT_TRUE(player.sees("进入游戏")) << player.reads();
}

TEST(Language, IsThatOfAllTextsButWhatPlayersWrite)
{
    auto prepare = [](server::Player& role) { role.changeInfo().set_nickname("龍貓"); };
    Player player({.has = {{ITEM_GOLD_ENTRY, 1234567}}, .level = 42, .prepare = prepare});
    EXPECT_THAT(player.reads(), HasSubstr("123萬"));
    vz::Storage::get().setItem("prefLang", "cn");
    player.restartsGame().signsIn();
    auto bot = player.server->bots.all()[0];
    server::say(*bot, server::WORLD, server::lineOf("燈點了嗎？"));
    server::say(player.role(), server::WORLD, server::lineOf("點了"));
    app.chatModel->openChatDetailPanel();
    player.waits(1);
    for (auto text : {"123万", "灯点了吗？", "點了", "龍貓"})
        EXPECT_THAT(player.reads(), HasSubstr(text));
    vz::Storage::get().setItem("prefLang", "tw");
    player.restartsGame().signsIn();
    EXPECT_THAT(player.reads(), HasSubstr("123萬"));
}

/// A friend's gift, or a fight that a team begins by itself, may come while the game is still loading.
TEST(Login, IncludesWhatThePlayerGetsMeanwhile)
{
    Player player;
    auto& role = player.role();
    player.restartsGame().waitsFor([] { return app.userModel->getServerInfo(); }).waits(1);
    player.tapsPicture("ui/close").taps("進入遊戲");
    std::vector<int64_t> items; // another one in each frame
    while (!app.roleModel->isInitSuccess()) {
        items.push_back(app.configUtils->getTable<table::ItemInfo>()[100 + items.size()].entry());
        player.server->change(role, [&] { return role.add(items.back(), 1), 0; });
        player.step(1 / 30.);
    }
    player.waits(.5);
    EXPECT_GT(items.size(), 1u);
    for (int64_t item : items)
        EXPECT_EQ(player.owns(item), role.amount(item)) << item;
}

/// Energy is restored at the same time as the client loads its state. The reply must include it.
TEST(Login, IncludesEnergyRestoredMeanwhile)
{
    constexpr int64_t BEFORE = 10;
    Player player({.has = {{ITEM_ENERGY_ENTRY, BEFORE}}, .level = 30});
    player.waits(2);
    player.server->setTime(player.role().stats().last_energy_retime() + setting("ENERGY_RECOVERY_TIME"));
    app.sockets->send(SOCKET_GAME, msg::QueryMyselfReq(), {});
    player.waits(1);
    EXPECT_EQ(player.role().amount(ITEM_ENERGY_ENTRY), BEFORE + 1);
    EXPECT_EQ(app.roleModel->getEnergy(), BEFORE + 1);
    EXPECT_EQ(app.roleModel->getRoleStats().last_energy_retime(), player.role().stats().last_energy_retime());
}
