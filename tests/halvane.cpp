#include "app/rules/halvane.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/notices.h"
#include "app/manager/screens/halvane.h"
#include "app/models/RoleModel.h"
#include "app/models/halvane/HalvaneBattleModel.h"
#include "app/models/home/Door.h"
#include "companion.h"
#include "save/halvane.pb.h"
#include "server/halvane_fight.h"
#include "vz/Stage.h"
#include "vz/ranges.h"
#include <gmock/gmock.h>

namespace {

constexpr int64_t LEVEL = 50;

auto& fighter(server::Player& role)
{
    return role.state.change<save::HalvaneFighter>();
}

Player::Options captain(int64_t level = LEVEL)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = level, .prepare = practised};
}

/// A friend at his own game.
struct Guest : Companion
{
    explicit Guest(Player& player, const char* name = "小華") : Companion(*player.server, name, LEVEL)
    {
        befriend(*self, player.role());
        befriend(player.role(), *self);
        heard.clear();
    }
    static void befriend(server::Player& one, server::Player& other)
    {
        constexpr int64_t FRIEND = 3;
        (*one.state.change<save::Friends>().mutable_people())[other.info().id()].set_status(FRIEND);
    }
    template<class Request>
    Request about(const std::string& room)
    {
        Request request;
        request.set_kind(HALVANE_TEAM_KIND);
        if constexpr (requires { request.set_room_id(room); })
            request.set_room_id(room);
        return request;
    }
    int joins(const std::string& room)
    {
        int status = 0;
        ask<msg::GeneralTeamJoinRoomRes>(about<msg::GeneralTeamJoinRoomReq>(room), &status);
        return status;
    }
    /// A room into which nobody comes who isn't called.
    std::string opens()
    {
        auto room = ask<msg::GeneralTeamCreateRoomRes>(about<msg::GeneralTeamCreateRoomReq>("")).room_info().room_id();
        auto close = about<msg::GeneralTeamRoomRuleAdjustReq>(room);
        close.set_rule(HALVANE_CLOSED);
        close.set_state(1);
        ask<msg::GeneralTeamRoomRuleAdjustRes>(close);
        return room;
    }
    void invites(server::Player& other)
    {
        befriend(*self, other);
        msg::GeneralTeamRoomInviteReq request;
        request.add_friend_(other.info().id());
        ask<msg::GeneralTeamRoomInviteRes>(request);
    }
    msg::GeneralTeamRoomInfo room()
    {
        return ask<msg::GeneralTeamRoomDetailQueryRes>(about<msg::GeneralTeamRoomDetailQueryReq>("")).room_info();
    }
};

Player& inTheHarbour(Player& player)
{
    atNoon(player);
    Door::open(FUNCTION_HALVANE);
    return player.waits(3).taps("五人聯戰").waits(2);
}

}

TEST(Halvane, FriendsMeetFightAndGoAgain)
{
    Player player(captain());
    Guest guest(player);
    inTheHarbour(player).taps("建立房間").waits(1).taps("邀請").waits(1).taps("邀請").waits(1);
    EXPECT_TRUE(player.sees("已邀請")) << player.reads();
    auto invitation = guest.next<msg::GeneralTeamInviteNotify>();
    ASSERT_TRUE(invitation);
    ASSERT_EQ(guest.joins(invitation->room_id()), 0);
    player.waits(1).tapsPicture("ui/close").waits(1);
    EXPECT_TRUE(player.sees("小華") && player.sees("10%")) << player.reads();
    player.taps("找影子幫忙").waits(1);
    for (int64_t fight : {1, 2}) {
        SCOPED_TRACE(fight);
        player.taps("出發").waits(.2);
        EXPECT_TRUE(player.sees("都準備好，才能出發")) << player.reads();
        auto ready = guest.about<msg::GeneralTeamReadyReq>(invitation->room_id());
        ready.set_ready(true);
        guest.ask<msg::GeneralTeamReadyRes>(ready);
        int64_t coins = player.owns(ITEM_HALVANE_COIN_ENTRY), score = fighter(player.role()).score();
        player.waits(15).taps("出發").waits(1);
        EXPECT_TRUE(player.sees("正在找對手")) << player.reads();
        player.waitsFor([] { return app.scene->getTopViewName() == HALVANE_BATTLE_VIEW.name; });
        auto told = guest.next<msg::FinalBattleFightNotify>();
        ASSERT_TRUE(told);
        EXPECT_EQ(told->report().SerializeAsString(),
                  fighter(player.role()).reports(static_cast<int>(fight) - 1).SerializeAsString());
        EXPECT_EQ(told->reward().coin_odds(), 10);
        EXPECT_EQ(player.owns(ITEM_HALVANE_COIN_ENTRY) - coins, told->reward().coin_base() + told->reward().coin_add());
        EXPECT_TRUE(told->reward().double_());
        EXPECT_EQ(fighter(player.role()).score() - score, told->reward().score_base() + told->reward().score_add());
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

TEST(Halvane, NobodyIsAskedAnyLongerOnceTheTeamHasLeft)
{
    Player player(captain());
    Guest guest(player);
    atNoon(player);
    auto room = guest.opens();
    guest.invites(player.role());
    player.waits(1).taps("前往").waits(2).taps("準備").waits(1);
    guest.ask<msg::GeneralTeamFillRoomRes>(guest.about<msg::GeneralTeamFillRoomReq>(room));
    player.waits(1).goesBack().waits(1);
    ASSERT_TRUE(player.sees("隊友會少一個人")) << player.reads();
    guest.ask<msg::GeneralTeamRoomStartRes>(guest.about<msg::GeneralTeamRoomStartReq>(room));
    player.waits(1);
    EXPECT_TRUE(player.sees("正在找對手")) << player.reads();
    EXPECT_FALSE(player.sees("隊友會少一個人")) << player.reads();
}

/// Also to its end, and once more.
TEST(Halvane, AFightIsSeenAsItWasDecided)
{
    Player player(captain());
    inTheHarbour(player).taps("建立房間").waits(1).taps("找影子幫忙").waits(1).taps("出發");
    player.waitsFor([] { return app.scene->getTopViewName() == HALVANE_BATTLE_VIEW.name; });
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

/// They come and go at the same height as the news.
TEST(Halvane, TheFightersNamesAreNeverHiddenByNews)
{
    constexpr const char* NEWS = "蒼嵐來了";
    Player player(captain());
    inTheHarbour(player).taps("建立房間").waits(1).taps("找影子幫忙").waits(1).taps("出發");
    player.waitsFor([] { return app.scene->getTopViewName() == HALVANE_BATTLE_VIEW.name; });
    for (int i = 0; i < 50; i++) {
        if (i % 10 == 0)
            app.events.dispatch(MARQUEE_LINE, {.text = NEWS, .priority = 4, .flips = true});
        ASSERT_FALSE(player.waits(.5).sees(NEWS)) << i;
    }
}

TEST(Halvane, AFightThatWasSkippedCanBeSeenAfterAll)
{
    Player player(captain());
    inTheHarbour(player).taps("建立房間").waits(1).taps("找影子幫忙").waits(1).taps("出發");
    player.waitsFor([] { return app.scene->getTopViewName() == HALVANE_BATTLE_VIEW.name; });
    player.taps("跳過").waits(.6).taps("再看一次").waits(3); // the first two were still on their way
    EXPECT_FALSE(player.sees("最佳表現"));
    player.waitsFor([&] { return player.sees("最佳表現"); }, 200);
}

TEST(Halvane, ARoomOpensAndClosesWithItsBox)
{
    Player player(captain());
    Guest guest(player);
    inTheHarbour(player).taps("建立房間").waits(1);
    auto isListed = [&] {
        auto rooms = guest.ask<msg::GeneralTeamRoomListQueryRes>(guest.about<msg::GeneralTeamRoomListQueryReq>(""));
        return vz::contains(rooms.list(), player.role().info().id(), &msg::GeneralTeamRoomRow::leader);
    };
    for (bool isOpen : {false, true, false}) {
        player.taps("公開房間").waits(1);
        EXPECT_EQ(isListed(), isOpen);
    }
}

/// He went to look at something else; his team set out without a word.
TEST(Halvane, ABattleIsShownAfterTheFightThatOneIsIn)
{
    Player player(captain());
    Guest guest(player);
    atNoon(player);
    auto room = guest.opens();
    guest.invites(player.role());
    player.waits(1).taps("前往").waits(2).taps("準備").waits(1);
    guest.ask<msg::GeneralTeamFillRoomRes>(guest.about<msg::GeneralTeamFillRoomReq>(room));
    player.fights().waits(2);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView");
    int status = 0;
    guest.ask<msg::GeneralTeamRoomStartRes>(guest.about<msg::GeneralTeamRoomStartReq>(room), &status);
    EXPECT_EQ(status, 0);
    player.waitsFor([&] { return player.sees("繼續"); }, 900).waits(4).taps("繼續");
    player.waitsFor([] { return app.scene->getTopViewName() == HALVANE_BATTLE_VIEW.name; }, 20);
    EXPECT_EQ(app.scene->getTopViewName(), HALVANE_BATTLE_VIEW.name) << player.reads();
}

TEST(Halvane, WhoHasLeftARoomReadsWhyAndTheOthersGoOn)
{
    struct Case
    {
        const char* name;
        std::function<void(Player&, Guest&, const std::string& room)> happens;
        const char* reads;
        bool isInside;
        int64_t members; // seen by the other one
    };
    const Case cases[] = {
        {"put out",
         [](Player& player, Guest& guest, const std::string& room) {
             auto request = guest.about<msg::GeneralTeamRoomKickReq>(room);
             request.set_kick_guid(player.role().info().guid());
             guest.ask<msg::GeneralTeamRoomKickRes>(request);
             player.waits(.5);
         },
         "隊長請你離開了房間", false, 1},
        {"leader gone",
         [](Player& player, Guest& guest, const std::string& room) {
             guest.ask<msg::GeneralTeamLeaveRoomRes>(guest.about<msg::GeneralTeamLeaveRoomReq>(room));
             player.waits(.5);
         },
         "出發", true, 0},
        {"leaves", [](Player& player, Guest&, const std::string&) { player.goesBack(); }, "建立房間", false, 1},
        {"ready, and leaves",
         [](Player& player, Guest&, const std::string&) {
             player.taps("準備").waits(1).goesBack().waits(1).taps("好");
         },
         "建立房間", false, 1},
        {"line lost for a moment",
         [](Player& player, Guest&, const std::string&) {
             player.server->cut();
             player.waits(5);
         },
         "小華", true, 2},
        {"server ended",
         [](Player& player, Guest&, const std::string&) {
             player.restartsServer(2).waitsFor([&] { return player.sees("你已經不在房間裡了"); });
         },
         "你已經不在房間裡了", false, 0},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        Player player(captain());
        Guest guest(player);
        atNoon(player);
        auto room = guest.opens();
        guest.invites(player.role());
        player.waits(1).taps("前往").waits(2);
        ASSERT_TRUE(player.sees("小華") && player.sees("準備")) << player.reads();
        one.happens(player, guest, room);
        EXPECT_TRUE(player.sees(one.reads)) << player.reads();
        EXPECT_EQ(player.sees("加成"), one.isInside) << player.reads();
        if (!guest.self->connection.expired()) {
            EXPECT_EQ(guest.room().member_info_size(), one.members);
        }
    }
}

TEST(Halvane, TheLeaderMovesMembersAndPutsThemOut)
{
    Player player(captain());
    Guest guest(player);
    inTheHarbour(player).taps("建立房間").waits(1);
    auto room = guest.ask<msg::GeneralTeamRoomListQueryRes>(guest.about<msg::GeneralTeamRoomListQueryReq>("")).list();
    auto own = std::ranges::find(room, player.role().info().id(), &msg::GeneralTeamRoomRow::leader);
    ASSERT_NE(own, room.end());
    ASSERT_EQ(guest.joins(own->room_id()), 0);
    player.waits(1);
    auto placeOf = [&](const std::string& guid) {
        auto members = guest.room().member_info();
        auto found = std::ranges::find(members, guid, &msg::GeneralTeamMemberInfo::guid);
        return found == members.end() ? 0 : found->position();
    };
    std::string self = player.role().info().guid(), other = guest.self->info().guid();
    int64_t before = placeOf(other);
    auto at = [](int64_t place) {
        float width = vz::Stage::get().size.w;
        return vz::Vec2{width / 8 + static_cast<float>(place - 1) * 3 * width / 16, 230};
    };
    auto& stage = vz::Stage::get();
    for (float y : {230.f, 400.f}) { // beside the line nobody stands: he goes back
        stage.touch(vz::Touch::Began, at(1));
        stage.touch(vz::Touch::Moved, {at(before).x, y});
        stage.touch(vz::Touch::Ended, {at(before).x, y});
        player.waits(1);
        EXPECT_EQ(placeOf(self), before);
        EXPECT_EQ(placeOf(other), 1);
    }
    stage.tap(at(1));
    player.waits(.5).taps("請他離開").waits(1);
    EXPECT_EQ(placeOf(other), 0);
    EXPECT_TRUE(player.sees("小華離開了隊伍")) << player.reads();
}

/// And who wasn't let in stands where he was.
TEST(Halvane, ARoomThatStaysShutSaysWhy)
{
    struct Case
    {
        const char* reads;
        std::function<void(Player&, Guest&, const std::string& room)> before;
        int64_t level = LEVEL;
    };
    std::vector<std::unique_ptr<Guest>> others;
    const Case cases[] = {
        {"房間坐滿了",
         [&](Player& player, Guest& guest, const std::string& room) {
             for (auto name : {"一", "二", "三", "四"}) {
                 auto& other = *others.emplace_back(std::make_unique<Guest>(player, name));
                 guest.invites(*other.self);
                 EXPECT_EQ(other.joins(room), 0);
             }
         }},
        {"房間已經解散了",
         [](Player&, Guest& guest, const std::string& room) {
             guest.ask<msg::GeneralTeamLeaveRoomRes>(guest.about<msg::GeneralTeamLeaveRoomReq>(room));
         }},
        {"等級還不夠", [](Player&, Guest&, const std::string&) {}, 30},
        {"每天十點到二十二點",
         [](Player& player, Guest&, const std::string&) {
             player.server->setTime(player.server->now() + 11 * vz::HOUR);
         }},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.reads);
        Player player(captain(one.level));
        Guest guest(player);
        atNoon(player);
        auto room = guest.opens();
        guest.invites(player.role());
        one.before(player, guest, room);
        msg::GeneralTeamInviteNotify invitation;
        invitation.set_room_id(room);
        player.opens(HALVANE_VIEW, invitation);
        EXPECT_TRUE(player.sees(one.reads)) << player.reads();
        EXPECT_TRUE(player.waits(2).sees("建立房間")) << player.reads();
        others.clear();
    }
}

/// However the bouts go: who has fallen doesn't come back, wounds stay, who has won three times lets another go first,
/// and the row that is left has won.
TEST(Halvane, BoutsFollowFromOneAnother)
{
    Player player(captain());
    auto& bots = player.server->bots;
    for (int64_t seed : {1, 2, 3}) {
        SCOPED_TRACE(seed);
        auto some = bots.similarPlayers(player.role(), 10);
        server::HalvaneFight fight({{{"a", {some.begin(), some.begin() + 5}}, {"b", {some.begin() + 5, some.end()}}}});
        while (fight.fightNextBout())
            continue;
        auto& report = fight.report();
        std::map<std::string, int64_t> left; // of their lives
        std::map<std::string, int> fallen;   // by room
        std::map<std::string, int> wins;
        std::map<std::string, std::string> rests; // by room
        for (auto& turn : report.turns()) {
            ASSERT_EQ(turn.units_size(), 2);
            EXPECT_NE(turn.units(0).roomid(), turn.units(1).roomid());
            for (auto& unit : turn.units()) {
                EXPECT_TRUE(rests[unit.roomid()] != unit.guid() || fallen[unit.roomid()] == 4);
                EXPECT_TRUE(!left.contains(unit.guid()) || left[unit.guid()] > 0);
                EXPECT_LE(unit.hp(), unit.max_hp());
                left[unit.guid()] = unit.hp();
                fallen[unit.roomid()] += unit.hp() <= 0;
            }
            EXPECT_EQ(turn.units(0).hp(), 0) << "the loser";
            EXPECT_NE(turn.units(0).roomid(), turn.win());
            auto& winner = turn.units(1);
            rests = {{winner.roomid(), ++wins[winner.guid()] >= 3 ? winner.guid() : ""}};
        }
        EXPECT_EQ(fallen[report.win() == "a" ? "b" : "a"], 5);
        EXPECT_LT(fallen[report.win()], 5);
    }
}
