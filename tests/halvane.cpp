#include "app/rules/halvane.h"
#include "advance_time.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/notices.h"
#include "app/manager/screens/halvane.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/halvane/HalvaneBattleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/friends.h"
#include "befriend.h"
#include "other_player.h"
#include "resize.h"
#include "save/halvane.pb.h"
#include "server/halvane_fight.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/ranges.h"
#include <gmock/gmock.h>

namespace {

constexpr int64_t LEVEL = 50;

auto& fighter(server::Player& role)
{
    return role.state.change<save::HalvaneFighter>();
}

Player::Options playerOptions(int64_t level = LEVEL)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = level, .prepare = copyBotHeroes};
}

/// A friend with a client of his own.
struct TeamMember : OtherPlayer
{
    explicit TeamMember(Player& player, const char* name = "小華") : OtherPlayer(*player.server, name, LEVEL)
    {
        befriend(*self, player.role());
        received.clear();
    }
    template<class Request>
    Request makeRequest(const std::string& room)
    {
        Request request;
        request.set_kind(HALVANE_TEAM_KIND);
        if constexpr (requires { request.set_room_id(room); })
            request.set_room_id(room);
        return request;
    }
    /// Returns the reply's status.
    int join(const std::string& room)
    {
        int status = 0;
        ask<msg::GeneralTeamJoinRoomRes>(makeRequest<msg::GeneralTeamJoinRoomReq>(room), &status);
        return status;
    }
    /// Creates a room that can be joined only by invitation, and returns its id.
    std::string createRoom()
    {
        auto room =
            ask<msg::GeneralTeamCreateRoomRes>(makeRequest<msg::GeneralTeamCreateRoomReq>("")).room_info().room_id();
        auto close = makeRequest<msg::GeneralTeamRoomRuleAdjustReq>(room);
        close.set_rule(HALVANE_CLOSED);
        close.set_state(1);
        ask<msg::GeneralTeamRoomRuleAdjustRes>(close);
        return room;
    }
    /// Bots take the empty places.
    void fillRoom(const std::string& room)
    {
        ask<msg::GeneralTeamFillRoomRes>(makeRequest<msg::GeneralTeamFillRoomReq>(room));
    }
    void leaveRoom(const std::string& room)
    {
        ask<msg::GeneralTeamLeaveRoomRes>(makeRequest<msg::GeneralTeamLeaveRoomReq>(room));
    }
    /// Returns the reply's status.
    int startFight(const std::string& room)
    {
        int status = 0;
        ask<msg::GeneralTeamRoomStartRes>(makeRequest<msg::GeneralTeamRoomStartReq>(room), &status);
        return status;
    }
    void invite(server::Player& other)
    {
        befriend(*self, other);
        msg::GeneralTeamRoomInviteReq request;
        request.add_friend_(other.info().id());
        ask<msg::GeneralTeamRoomInviteRes>(request);
    }
    msg::GeneralTeamRoomInfo room()
    {
        return ask<msg::GeneralTeamRoomDetailQueryRes>(makeRequest<msg::GeneralTeamRoomDetailQueryReq>("")).room_info();
    }
};

Player& openHalvane(Player& player)
{
    advanceToNoon(player);
    Door::open(FUNCTION_HALVANE);
    return player.waits(3).taps("五人聯戰").waits(2);
}

/// Creates a room and lets bots take the other places.
Player& createFullRoom(Player& player)
{
    return openHalvane(player).taps("建立房間").waits(1).taps("找影子幫忙").waits(1);
}

bool isWatchingFight()
{
    return app.scene->getTopViewName() == HALVANE_BATTLE_VIEW.name;
}

}

TEST(Halvane, FriendsCanFightTogetherTwice)
{
    Player player(playerOptions());
    TeamMember other(player);
    openHalvane(player).taps("建立房間").waits(1).taps("邀請").waits(1).taps("邀請").waits(1);
    EXPECT_TRUE(player.sees("已邀請")) << player.reads();
    auto invitation = other.take<msg::GeneralTeamInviteNotify>();
    ASSERT_TRUE(invitation);
    ASSERT_EQ(other.join(invitation->room_id()), 0);
    player.waits(1).tapsPicture("ui/close").waits(1);
    EXPECT_TRUE(player.sees("小華") && player.sees("10%")) << player.reads();
    player.taps("找影子幫忙").waits(1);
    for (int64_t fight : {1, 2}) {
        SCOPED_TRACE(fight);
        player.taps("出發").waits(.2);
        EXPECT_TRUE(player.sees("都準備好，才能出發")) << player.reads();
        auto ready = other.makeRequest<msg::GeneralTeamReadyReq>(invitation->room_id());
        ready.set_ready(true);
        other.ask<msg::GeneralTeamReadyRes>(ready);
        int64_t coins = player.owns(ITEM_HALVANE_COIN_ENTRY), score = fighter(player.role()).score();
        player.waits(15).taps("出發").waits(1);
        EXPECT_TRUE(player.sees("正在找對手")) << player.reads();
        player.waitsFor(isWatchingFight);
        auto notification = other.take<msg::FinalBattleFightNotify>();
        ASSERT_TRUE(notification);
        EXPECT_EQ(notification->report().SerializeAsString(),
                  fighter(player.role()).reports(static_cast<int>(fight) - 1).SerializeAsString());
        EXPECT_EQ(notification->reward().coin_odds(), 10);
        EXPECT_EQ(player.owns(ITEM_HALVANE_COIN_ENTRY) - coins,
                  notification->reward().coin_base() + notification->reward().coin_add());
        EXPECT_TRUE(notification->reward().double_());
        EXPECT_EQ(fighter(player.role()).score() - score,
                  notification->reward().score_base() + notification->reward().score_add());
        EXPECT_EQ(fighter(player.role()).times(), 3 - fight);
        EXPECT_EQ(vz::Stage::get().timeScale, 1.5f);
        player.taps("跳過").waits(3);
        EXPECT_TRUE(player.sees("最佳表現")) << player.reads();
        EXPECT_EQ(vz::Stage::get().timeScale, 1);
        player.taps("繼續").waits(1);
        ASSERT_EQ(app.scene->getTopViewName(), HALVANE_VIEW.name) << player.reads();
        EXPECT_TRUE(player.sees("小華")) << player.reads();
    }
}

/// An invitation runs out after some minutes, and a friend whose connection breaks leaves the room.
TEST(Halvane, FriendsCanBeInvitedAgain)
{
    Player player(playerOptions());
    TeamMember other(player);
    openHalvane(player).taps("建立房間").waits(1).taps("邀請").waits(1).taps("邀請").waits(1);
    ASSERT_TRUE(other.take<msg::GeneralTeamInviteNotify>());
    player.waits(10).taps("已邀請").waits(1);
    EXPECT_TRUE(other.take<msg::GeneralTeamInviteNotify>());
}

TEST(Halvane, ClosesTheQuestionWhenTheFightStarts)
{
    Player player(playerOptions());
    TeamMember other(player);
    advanceToNoon(player);
    auto room = other.createRoom();
    other.invite(player.role());
    player.waits(1).taps("前往").waits(2).taps("準備").waits(1);
    other.fillRoom(room);
    player.waits(1).goesBack().waits(1);
    ASSERT_TRUE(player.sees("隊友會少一個人")) << player.reads();
    other.startFight(room);
    player.waits(1);
    EXPECT_TRUE(player.sees("正在找對手")) << player.reads();
    EXPECT_FALSE(player.sees("隊友會少一個人")) << player.reads();
}

TEST(Halvane, LeavesTheMessageAboutALostConnectionUsable)
{
    Player player(playerOptions());
    createFullRoom(player).taps("出發").waits(1);
    ASSERT_TRUE(player.sees("正在找對手")) << player.reads();
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(40).taps("確定").waits(2);
    EXPECT_FALSE(player.sees("怎麼樣都連不上"));
}

/// The end names the same best player and the same scores as the server, also in the replay.
TEST(Halvane, ShowsTheServersResult)
{
    Player player(playerOptions());
    createFullRoom(player).taps("出發");
    player.waitsFor(isWatchingFight);
    auto& report = fighter(player.role()).reports(0);
    HalvaneBattleModel model(report);
    for (bool again : {false, true}) {
        SCOPED_TRACE(again);
        player.waitsFor([&] { return player.sees("最佳表現"); }, 200).waits(3);
        EXPECT_TRUE(player.sees(model.getMvpInfo()->name())) << player.reads();
        EXPECT_EQ(player.sees("獲得積分"), !again);
        player.taps("戰況").waits(1);
        for (auto& team : model.getBattleLogInfo())
            for (auto& row : team.players)
                EXPECT_TRUE(player.sees(row.name) && player.sees(fmt::format("打贏{}人", row.kills))) << player.reads();
        player.tapsPicture("ui/close").waits(1).taps(again ? "繼續" : "再看一次").waits(1);
    }
    EXPECT_EQ(app.scene->getTopViewName(), HALVANE_VIEW.name);
}

/// The connection breaks before the first result arrives, and again after two more fights, which aren't shown twice.
TEST(Halvane, ShowsEachFightOnceDespiteLostConnections)
{
    Player player(playerOptions());
    createFullRoom(player);
    for (int fight : {1, 2, 3}) {
        SCOPED_TRACE(fight);
        player.server->delay(fight == 1 ? 2 : 0);
        player.taps("出發").waitsFor([&] { return fighter(player.role()).reports_size() == fight; });
        if (fight == 1)
            player.server->cut();
        player.server->delay(0);
        player.waitsFor(isWatchingFight);
        player.taps("跳過").waits(3).taps("繼續").waits(fight < 3 ? 25 : 2);
    }
    player.server->cut();
    player.waits(8);
    EXPECT_EQ(app.scene->getTopViewName(), HALVANE_VIEW.name) << player.reads();
}

/// News would cover the fighters' names.
TEST(Halvane, HidesNewsDuringAFight)
{
    constexpr const char* NEWS = "蒼嵐來了";
    Player player(playerOptions());
    createFullRoom(player).taps("出發");
    player.waitsFor(isWatchingFight);
    for (int i = 0; i < 50; i++) {
        if (i % 10 == 0)
            app.events.dispatch(MARQUEE_LINE, {.text = NEWS, .priority = 4, .flips = true});
        ASSERT_FALSE(player.waits(.5).sees(NEWS)) << i;
    }
}

/// The team's fight opens on any screen.
TEST(Halvane, GivesTheScreenBelowItsMusicBack)
{
    Player player(playerOptions());
    auto music = vz::Audio::get().music();
    player.opens(HALVANE_BATTLE_VIEW, {}, {});
    EXPECT_NE(vz::Audio::get().music(), music);
    app.scene->popView();
    player.waits(1);
    EXPECT_EQ(vz::Audio::get().music(), music);
}

TEST(Halvane, ReplaysASkippedFight)
{
    Player player(playerOptions());
    createFullRoom(player).taps("出發");
    player.waitsFor(isWatchingFight);
    player.taps("跳過").waits(.6).taps("再看一次").waits(3); // the first two were still walking in
    EXPECT_FALSE(player.sees("最佳表現"));
    player.waitsFor([&] { return player.sees("最佳表現"); }, 200);
}

TEST(Halvane, ListsOnlyPublicRooms)
{
    Player player(playerOptions());
    TeamMember other(player);
    openHalvane(player).taps("建立房間").waits(1);
    auto isListed = [&] {
        auto rooms =
            other.ask<msg::GeneralTeamRoomListQueryRes>(other.makeRequest<msg::GeneralTeamRoomListQueryReq>(""));
        return vz::contains(rooms.list(), player.role().info().id(), &msg::GeneralTeamRoomRow::leader);
    };
    for (bool isOpen : {false, true, false}) {
        player.taps("公開房間").waits(1);
        EXPECT_EQ(isListed(), isOpen);
    }
}

/// One room after the other sets out while the player looks at the list.
TEST(Halvane, KeepsTheOpenListOfRoomsFilled)
{
    Player player(playerOptions());
    openHalvane(player).taps("隊伍").waits(400);
    EXPECT_TRUE(player.sees("加入")) << player.reads();
    advanceTo(player, vz::startOfDay(player.server->now()) + 22 * vz::HOUR);
    for (int i = 0; i < 12; i++)
        EXPECT_FALSE(player.waits(1).sees("每天十點到二十二點開放")) << "it complains again and again";
}

/// Bots that stayed there would soon be missing everywhere.
TEST(Halvane, BotsLeaveAClosedRoomAfterItsPlayers)
{
    Player player(playerOptions());
    TeamMember other(player);
    advanceToNoon(player);
    auto room = other.createRoom();
    other.fillRoom(room);
    ASSERT_EQ(other.room().member_info_size(), HALVANE_PLACES);
    other.leaveRoom(room);
    player.waits(90);
    for (auto& bot : player.server->bots.all())
        ASSERT_FALSE(player.server->rooms.isInAnyRoom(*bot));
}

/// The leader closes the room and leaves. The bot that leads it then can't open it again.
TEST(Halvane, SetsOutFromAClosedRoomThatABotLeads)
{
    Player player(playerOptions());
    TeamMember other(player);
    advanceToNoon(player);
    auto room = other.createRoom();
    other.invite(player.role());
    player.waits(1).taps("前往").waits(2).taps("準備").waits(1);
    other.fillRoom(room);
    auto last = other.makeRequest<msg::GeneralTeamRoomPosAdjustReq>(room);
    last.set_adjust_guid(player.role().info().guid());
    last.set_adjust_pos(HALVANE_PLACES);
    other.ask<msg::GeneralTeamRoomPosAdjustRes>(last);
    other.leaveRoom(room);
    player.waitsFor(isWatchingFight, 60);
}

/// The screen is built anew when the window's width changes.
TEST(Halvane, FollowsAnInvitationOnlyOnce)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    auto options = playerOptions();
    options.picture = MyApp::Picture::Hidden;
    Player player(options);
    TeamMember other(player);
    advanceToNoon(player);
    other.createRoom();
    other.invite(player.role());
    player.waits(1).taps("前往").waits(2);
    EXPECT_EQ(
        std::ranges::count(other.room().member_info(), player.role().info().guid(), &msg::GeneralTeamMemberInfo::guid),
        1);
    player.goesBack().waits(1);
    resizeWindow(player, 1400);
    EXPECT_EQ(
        std::ranges::count(other.room().member_info(), player.role().info().guid(), &msg::GeneralTeamMemberInfo::guid),
        0);
}

/// A room that is opened while the player has no connection.
TEST(Halvane, ListsNewRoomsAfterALostConnection)
{
    Player player(playerOptions());
    openHalvane(player).taps("隊伍").waits(1);
    player.server->cut();
    TeamMember other(player);
    other.ask<msg::GeneralTeamCreateRoomRes>(other.makeRequest<msg::GeneralTeamCreateRoomReq>(""));
    ASSERT_FALSE(player.sees("小華")) << player.reads();
    player.waits(10);
    EXPECT_TRUE(player.sees("小華")) << player.reads();
}

/// The game was closed with the list open: the server must not go on sending its changes.
TEST(Halvane, SendsChangesOfTheListOnlyToThoseWhoSeeIt)
{
    Player player(playerOptions());
    TeamMember other(player);
    advanceToNoon(player);
    other.ask<msg::GeneralTeamRoomListQueryRes>(other.makeRequest<msg::GeneralTeamRoomListQueryReq>(""));
    ASSERT_TRUE(fighter(*other.self).looks());
    Client again(*player.server);
    ASSERT_EQ(again.signIn("小華", "小華's token"), 0);
    EXPECT_FALSE(fighter(*other.self).looks());
}

/// A changed client opens and closes its room all the time.
TEST(Halvane, LimitsNoticesOfOneRoom)
{
    Player player(playerOptions());
    TeamMember other(player), noisy(player, "小強");
    advanceToNoon(player);
    other.ask<msg::GeneralTeamRoomListQueryRes>(other.makeRequest<msg::GeneralTeamRoomListQueryReq>(""));
    auto adjust = noisy.makeRequest<msg::GeneralTeamRoomRuleAdjustReq>(noisy.createRoom());
    adjust.set_rule(HALVANE_CLOSED);
    for (int i = 0; i < 100; i++) {
        adjust.set_state(i % 2);
        noisy.ask<msg::GeneralTeamRoomRuleAdjustRes>(adjust);
    }
    int notices = 0;
    while (other.take<msg::GeneralTeamRoomListChangeNotify>())
        notices++;
    EXPECT_LT(notices, 60);
}

/// The player is led to another screen before the reply about his room comes. If he stayed in the room, the others
/// would wait for him.
TEST(Halvane, LeavesTheRoomWhenTheGameLeadsThePlayerAwayBeforeItIsReady)
{
    for (const char* way : {"建立房間", "快速加入"}) {
        Player player(playerOptions());
        openHalvane(player).server->delay(3);
        player.taps(way);
        app.scene->openView(HOME_VIEW);
        player.waits(8);
        EXPECT_FALSE(player.server->rooms.isInAnyRoom(player.role())) << way;
    }
}

/// A changed client names the same friend all over the request.
TEST(Halvane, InvitesEachFriendOnce)
{
    Player player(playerOptions());
    TeamMember other(player);
    advanceToNoon(player);
    other.createRoom();
    msg::GeneralTeamRoomInviteReq request;
    for (int i = 0; i < 3; i++)
        request.add_friend_(player.role().info().id());
    EXPECT_EQ(other.ask<msg::GeneralTeamRoomInviteRes>(request).friend__size(), 1);
}

/// The player is in another fight when his team starts.
TEST(Halvane, ShowsTheTeamsFightAfterTheCurrentOne)
{
    Player player(playerOptions());
    TeamMember other(player);
    advanceToNoon(player);
    auto room = other.createRoom();
    other.invite(player.role());
    player.waits(1).taps("前往").waits(2).taps("準備").waits(1);
    other.fillRoom(room);
    player.fights().waits(2);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView");
    EXPECT_EQ(other.startFight(room), 0);
    player.waitsFor([&] { return player.sees("繼續"); }, 900).waits(4).taps("繼續");
    player.waitsFor(isWatchingFight, 20);
    EXPECT_EQ(app.scene->getTopViewName(), HALVANE_BATTLE_VIEW.name) << player.reads();
}

/// A friend invites while the player still watches the last fight. The next one is shown all the same.
TEST(Halvane, FollowsAnInvitationDuringTheLastFight)
{
    Player player(playerOptions());
    TeamMember other(player);
    createFullRoom(player).taps("出發");
    player.waitsFor(isWatchingFight).waits(1);
    auto room = other.createRoom();
    other.invite(player.role());
    player.waits(1).taps("前往").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), HALVANE_VIEW.name);
    ASSERT_TRUE(player.sees("小華")) << player.reads();
    player.taps("準備").waits(1);
    other.fillRoom(room);
    other.startFight(room);
    player.waitsFor(isWatchingFight).waits(1);
    EXPECT_TRUE(player.sees("小華") && player.sees("跳過")) << player.reads();
    EXPECT_EQ(vz::Stage::get().timeScale, 1.5f);
}

TEST(Halvane, ExplainsWhyTheRoomWasLeft)
{
    struct Case
    {
        const char* name;
        std::function<void(Player&, TeamMember&, const std::string& room)> leave;
        const char* message;
        bool isInside;
        int64_t members; // as the friend sees it
    };
    const Case cases[] = {
        {"removed by the leader",
         [](Player& player, TeamMember& other, const std::string& room) {
             auto request = other.makeRequest<msg::GeneralTeamRoomKickReq>(room);
             request.set_kick_guid(player.role().info().guid());
             other.ask<msg::GeneralTeamRoomKickRes>(request);
             player.waits(.5);
         },
         "隊長請你離開了房間", false, 1},
        {"leader gone",
         [](Player& player, TeamMember& other, const std::string& room) {
             other.leaveRoom(room);
             player.waits(.5);
         },
         "出發", true, 0},
        {"leaves", [](Player& player, TeamMember&, const std::string&) { player.goesBack(); }, "建立房間", false, 1},
        {"ready, and leaves",
         [](Player& player, TeamMember&, const std::string&) {
             player.taps("準備").waits(1).goesBack().waits(1).taps("好");
         },
         "建立房間", false, 1},
        {"short connection failure",
         [](Player& player, TeamMember&, const std::string&) {
             player.server->cut();
             player.waits(5);
         },
         "小華", true, 2},
        {"server ended",
         [](Player& player, TeamMember&, const std::string&) {
             player.restartsServer(2).waitsFor([&] { return player.sees("你已經不在房間裡了"); });
         },
         "你已經不在房間裡了", false, 0},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        Player player(playerOptions());
        TeamMember other(player);
        advanceToNoon(player);
        auto room = other.createRoom();
        other.invite(player.role());
        player.waits(1).taps("前往").waits(2);
        ASSERT_TRUE(player.sees("小華") && player.sees("準備")) << player.reads();
        one.leave(player, other, room);
        EXPECT_TRUE(player.sees(one.message)) << player.reads();
        EXPECT_EQ(player.sees("加成"), one.isInside) << player.reads();
        if (!other.self->connection.expired()) {
            EXPECT_EQ(other.room().member_info_size(), one.members);
        }
    }
}

/// Nobody can be in two rooms.
TEST(Halvane, ShowsNoRoomThatWasLeftForAnotherTeam)
{
    Player player(playerOptions());
    openHalvane(player).taps("建立房間").waits(2);
    ASSERT_TRUE(player.sees("加成")) << player.reads();
    Door::open(FUNCTION_TEAM);
    player.waits(1).taps("進 入").waits(1).taps("建立房間").waits(1).taps("離開").waits(1);
    player.goesBack().waits(1).goesBack().waits(1);
    EXPECT_TRUE(player.sees("你已經不在房間裡了")) << player.reads();
    EXPECT_FALSE(player.sees("加成")) << player.reads();
}

TEST(Halvane, LeaderCanMoveAndRemoveMembers)
{
    Player player(playerOptions());
    TeamMember other(player);
    openHalvane(player).taps("建立房間").waits(1);
    auto room =
        other.ask<msg::GeneralTeamRoomListQueryRes>(other.makeRequest<msg::GeneralTeamRoomListQueryReq>("")).list();
    auto own = std::ranges::find(room, player.role().info().id(), &msg::GeneralTeamRoomRow::leader);
    ASSERT_NE(own, room.end());
    ASSERT_EQ(other.join(own->room_id()), 0);
    player.waits(1);
    auto placeOf = [&](const std::string& guid) {
        auto members = other.room().member_info();
        auto found = std::ranges::find(members, guid, &msg::GeneralTeamMemberInfo::guid);
        return found == members.end() ? 0 : found->position();
    };
    std::string self = player.role().info().guid(), member = other.self->info().guid();
    int64_t before = placeOf(member);
    auto at = [](int64_t place) {
        float width = vz::Stage::get().size.w;
        return vz::Vec2{width / 8 + static_cast<float>(place - 1) * 3 * width / 16, 230};
    };
    auto& stage = vz::Stage::get();
    for (float y : {230.f, 400.f}) { // dropped outside of all places, a member returns to his own
        stage.touch(vz::Touch::Began, at(1));
        stage.touch(vz::Touch::Moved, {at(before).x, y});
        stage.touch(vz::Touch::Ended, {at(before).x, y});
        player.waits(1);
        EXPECT_EQ(placeOf(self), before);
        EXPECT_EQ(placeOf(member), 1);
    }
    player.taps("找影子幫忙").waits(1).server->delay(1);
    for (int64_t place : {1, 4}) { // on a slow connection, the second move begins before the first is answered
        stage.touch(vz::Touch::Began, at(place));
        stage.touch(vz::Touch::Moved, at(place == 1 ? 4 : 5));
        stage.touch(vz::Touch::Ended, at(place == 1 ? 4 : 5));
        player.waits(.4);
    }
    player.server->delay(0);
    player.waits(2);
    EXPECT_EQ(placeOf(member), 5);
    stage.tap(at(5));
    player.waits(.5).taps("請他離開").waits(1);
    EXPECT_EQ(placeOf(member), 0);
    EXPECT_TRUE(player.sees("小華離開了隊伍")) << player.reads();
}

/// The player then stays at the list of rooms.
TEST(Halvane, ExplainsWhyARoomCannotBeJoined)
{
    struct Case
    {
        const char* message;
        std::function<void(Player&, TeamMember&, const std::string& room)> before;
        int64_t level = LEVEL;
    };
    std::vector<std::unique_ptr<TeamMember>> others;
    const Case cases[] = {
        {"房間坐滿了",
         [&](Player& player, TeamMember& other, const std::string& room) {
             for (auto name : {"一", "二", "三", "四"}) {
                 auto& member = *others.emplace_back(std::make_unique<TeamMember>(player, name));
                 other.invite(*member.self);
                 EXPECT_EQ(member.join(room), 0);
             }
         }},
        {"房間已經解散了", [](Player&, TeamMember& other, const std::string& room) { other.leaveRoom(room); }},
        {"等級還不夠", [](Player&, TeamMember&, const std::string&) {}, 30},
        {"每天十點到二十二點",
         [](Player& player, TeamMember&, const std::string&) {
             player.server->setTime(player.server->now() + 11 * vz::HOUR);
         }},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.message);
        Player player(playerOptions(one.level));
        TeamMember other(player);
        advanceToNoon(player);
        auto room = other.createRoom();
        other.invite(player.role());
        one.before(player, other, room);
        msg::GeneralTeamInviteNotify invitation;
        invitation.set_room_id(room);
        player.opens(HALVANE_VIEW, invitation);
        EXPECT_TRUE(player.sees(one.message)) << player.reads();
        EXPECT_TRUE(player.waits(2).sees("建立房間")) << player.reads();
        others.clear();
    }
}

/// A bot that leads the room can't say why it doesn't set out.
TEST(Halvane, TellsWhoeverGetsReadyThatItHasClosed)
{
    constexpr const char* CLOSED = "每天十點到二十二點開放";
    Player player(playerOptions());
    openHalvane(player).taps("快速加入").waits(1).taps("準備").waits(.1);
    advanceTo(player, vz::startOfDay(player.server->now()) + 22 * vz::HOUR);
    ASSERT_TRUE(player.sees("取消準備")) << player.reads();
    player.waitsFor([&] { return !player.sees("取消準備"); }, 60);
    EXPECT_FALSE(player.sees(CLOSED));
    player.taps("準備").waits(.5);
    EXPECT_TRUE(player.sees(CLOSED)) << player.reads();
    EXPECT_FALSE(player.sees("取消準備"));
}

/// Rules of a fight: defeated players don't return, damage stays, who has won three times in a row pauses, and the team
/// with players left wins.
TEST(Halvane, BoutsFollowTheRules)
{
    Player player(playerOptions());
    auto& bots = player.server->bots;
    for (int64_t seed : {1, 2, 3}) {
        SCOPED_TRACE(seed);
        auto some = bots.similarPlayers(player.role(), 10);
        server::HalvaneFight fight({{{"a", {some.begin(), some.begin() + 5}}, {"b", {some.begin() + 5, some.end()}}}});
        while (fight.fightNextBout())
            continue;
        auto& report = fight.report();
        std::map<std::string, int64_t> health; // health by player
        std::map<std::string, int> defeated;   // defeated players by room
        std::map<std::string, int> wins;
        std::map<std::string, std::string> pausing; // by room
        for (auto& turn : report.turns()) {
            ASSERT_EQ(turn.units_size(), 2);
            EXPECT_NE(turn.units(0).roomid(), turn.units(1).roomid());
            for (auto& unit : turn.units()) {
                EXPECT_TRUE(pausing[unit.roomid()] != unit.guid() || defeated[unit.roomid()] == 4);
                EXPECT_TRUE(!health.contains(unit.guid()) || health[unit.guid()] > 0);
                EXPECT_LE(unit.hp(), unit.max_hp());
                health[unit.guid()] = unit.hp();
                defeated[unit.roomid()] += unit.hp() <= 0;
            }
            EXPECT_EQ(turn.units(0).hp(), 0) << "the loser";
            EXPECT_NE(turn.units(0).roomid(), turn.win());
            auto& winner = turn.units(1);
            pausing = {{winner.roomid(), ++wins[winner.guid()] >= 3 ? winner.guid() : ""}};
        }
        EXPECT_EQ(defeated[report.win() == "a" ? "b" : "a"], 5);
        EXPECT_LT(defeated[report.win()], 5);
    }
}
