/*
 * Tests team rooms and team fights, with a player who taps on the real screens and teammates who
 * send their requests straight to the same server. The helpers at the top enter, create and query
 * rooms, so that a test can compare the screen with what the server holds. Time passes through the
 * player's waits, in which replies arrive, bots join and fights are played back; delays, cuts and
 * restarts of the server are put between these steps. Two tests work without the screens and feed
 * computed fights into the model that plays them back.
 */
#include "app/manager/screens/teams.h"
#include "advance_time.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/home/Door.h"
#include "app/models/teams/TeamPVEFieldModel.h"
#include "app/rules/protocol.h"
#include "app/rules/rooms.h"
#include "app/rules/teams.h"
#include "message/chat.pb.h"
#include "other_player.h"
#include "save/teams.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/team_fights.h"
#include "table/stages.pb.h"
#include "tap_twice.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

namespace {

constexpr int64_t STAGE = 210010; // the first stage
constexpr int64_t LEVEL_TOO_LOW = 14106;

/// What TeamRoomPlayerChangeNotify tells.
enum RoomChange { JOINED = 1, LEFT = 2, REMOVED = 5 };

// Returns a reference into the role's state, so setting a field here changes the number of fights
// that the server goes by.
msg::TeamInfoRes& teamRecord(server::Player& role)
{
    return role.state.change<msg::TeamInfoRes>();
}

// Another player on the same server, without a screen. His usual level of 40 is enough for STAGE,
// while level 20 is refused.
struct Teammate : OtherPlayer
{
    explicit Teammate(Player& player, const char* name = "小華", int64_t level = 40)
        : OtherPlayer(*player.server, name, level)
    {
        // Drops what arrived so far, so that the first message a test takes is one that the test
        // has caused.
        received.clear();
    }
};

// The 100 diamonds make a purchase visible: a ghost costs 20 of them.
Player::Options strongPlayer(int64_t level = 40)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = level, .prepare = copyBotHeroes};
}

// Goes from the town through the stage to its list of rooms. Returns the player, so that a test
// can go on tapping in the same statement.
Player& openRooms(Player& player)
{
    Door::open(FUNCTION_TEAM);
    return player.waits(1).taps("進 入").waits(1);
}

/// The room in the newest invitation in the chat.
std::optional<int64_t> invitedRoom(Teammate& other)
{
    // Messages are used up on the way, so a second call goes on behind the invitation that was
    // found. The first argument of an invitation is the stage, the second the room. Without an
    // invitation the result is empty.
    while (auto talk = other.take<msg::TalkNotify>())
        for (auto& line : talk->messages())
            if (line.message_entry() == NOTICE_ENTRY_TEAM_INVITE)
                return std::stoll(line.args(1));
    return {};
}

// Returns the server's status: 0 if he is in, otherwise the reason for the refusal.
int enter(Client& client, int64_t room)
{
    msg::TeamEnterRoomReq request;
    request.set_stage_entry(STAGE);
    request.set_room_id(room);
    int status = 0;
    client.ask<msg::TeamEnterRoomRes>(request, &status);
    return status;
}

// If the server refuses, the reply has no room and its number is protobuf's default of 0, which
// tests can check for.
int64_t createRoom(Client& client)
{
    msg::TeamCreateRoomReq request;
    request.set_stage_entry(STAGE);
    return client.ask<msg::TeamCreateRoomRes>(request).room_info().room_id();
}

// Calls the server's handler directly with the player's role. The answer is what the server holds
// at this moment, even while replies to the client are delayed.
msg::TeamRoomInfo roomOf(Player& player)
{
    msg::TeamQueryRoomInfoRes reply;
    server::handlerOf(msg::TeamQueryRoomInfoReq())->call(player.role(), msg::TeamQueryRoomInfoReq(), &reply);
    return reply.room_info();
}

// Asks through the teammate's own connection, so this is the room as he gets to see it.
msg::TeamRoomInfo roomOf(Client& client)
{
    return client.ask<msg::TeamQueryRoomInfoRes>(msg::TeamQueryRoomInfoReq()).room_info();
}

}

TEST(Teams, SelectAStageByTap)
{
    Player player(strongPlayer());
    Door::open(FUNCTION_TEAM);
    player.waits(1);
    ASSERT_TRUE(player.sees("進 入")) << player.reads();
    // The second row is the stage after the first, which is still locked for a player who hasn't
    // won anything.
    auto next = app.configUtils->getTable<table::TeamstageInfo>()[1];
    player.taps(text(next.name())).waits(1);
    EXPECT_FALSE(player.sees("進 入")) << "the stage is locked";
    // The glow marks the selected card, so its parent is the card that was just tapped.
    auto& card = *screen::topmost(screen::showsPicture("ui/glow"))->parent();
    EXPECT_TRUE(screen::topmost(card, screen::showsPicture("ui/card_hero_3"))->gray) << "so it is grey up to the frame";
}

// Two rounds in the same room show that a fight leaves the room, its members and the way back
// intact.
TEST(Teams, FightTwiceWithAnotherPlayer)
{
    Player player(strongPlayer());
    Teammate other(player);
    openRooms(player).taps("建立房間").waits(1);
    player.taps("邀請").waits(1).taps("問問世界頻道").waits(1);
    auto room = invitedRoom(other);
    ASSERT_TRUE(room) << player.reads();
    player.waitsFor([&] { return !player.sees("邀請"); }); // bots have taken the other places
    ASSERT_EQ(enter(other, *room), 0);                     // a bot makes room for a player
    player.waits(1);
    EXPECT_TRUE(player.sees("小華")) << player.reads();
    for (int64_t fight : {1, 2}) {
        SCOPED_TRACE(fight);
        player.taps("出 發").waits(.5);
        // Expected in both rounds: being ready counts for one fight, and the teammate has to
        // confirm again before the next.
        EXPECT_TRUE(player.sees("還有人沒準備好")) << player.reads();
        msg::TeamReadyReq ready;
        ready.set_ready(true);
        other.ask<msg::TeamReadyRes>(ready);
        player.waits(30).taps("出 發").waits(2);
        EXPECT_EQ(app.scene->getTopViewName(), TEAM_FIELD_VIEW.name) << player.reads();
        auto notification = other.take<msg::TeamFightResultNotify>();
        ASSERT_TRUE(notification);
        // Both players pay for the fight, whoever started it: 2 are left after the first round and
        // 1 after the second.
        EXPECT_EQ(teamRecord(player.role()).rest_fight_times(), 3 - fight);
        EXPECT_EQ(teamRecord(*other.self).rest_fight_times(), 3 - fight);
        player.waits(30);
        ASSERT_TRUE(notification->result().win()) << "the first stage is easy";
        player.taps("繼續").waits(1);
        EXPECT_TRUE(player.sees("挑一張，帶回去")) << player.reads();
        player.tapsPicture("ui/flip_back").waits(2).taps("繼續").waits(2);
        // No card is left to be picked on the server once the player has turned one over.
        EXPECT_TRUE(player.role().state.get<save::TeamFights>().cards().empty());
        EXPECT_EQ(app.scene->getTopViewName(), TEAM_LEVEL_VIEW.name);
        EXPECT_TRUE(player.sees("小華")) << "both must still be in the room\n" << player.reads();
    }
}

/// Bots soon take the free places, but one makes room for a player.
TEST(Teams, AreFoundAfterBotsHaveFilledTheRoom)
{
    Player player(strongPlayer());
    Teammate other(player);
    int64_t room = createRoom(other);
    // The room must be full before the player looks for one. Otherwise he would simply take a free
    // seat, and no bot would have to go.
    player.waitsFor([&] { return roomOf(other).member_info_size() == static_cast<int>(TEAM_SEATS); });
    openRooms(player);
    EXPECT_TRUE(player.sees("小華")) << player.reads();
    // Comparing the room's number shows that he joined the teammate's room and didn't get a new
    // one.
    player.taps("快速加入").waits(1);
    EXPECT_EQ(roomOf(player).room_id(), room) << player.reads();
}

/// Others open and close rooms while the player looks at the list.
TEST(Teams, UpdateTheOpenListOfRooms)
{
    Player player(strongPlayer());
    Teammate other(player);
    openRooms(player);
    EXPECT_FALSE(player.sees("小華"));
    createRoom(other);
    // The player does nothing in these 11 seconds, so the list has to update by itself.
    ASSERT_TRUE(player.waits(11).sees("小華")) << player.reads();
    other.ask<msg::TeamQuitRes>(msg::TeamQuitReq());
    auto& row = *screen::topmost(screen::shows("小華"))->parent();
    // Taps at once, while the list still shows the row of the room that was just closed. The
    // button is searched within this row, because other rooms have the same one.
    player.taps(*screen::topmost(row, screen::shows("加入"))).waits(1);
    EXPECT_FALSE(player.sees("小華")) << "the refusal updates the list";
}

/// However a member leaves, the room must stay usable for the others.
TEST(Teams, KeepARoomWhenMembersLeave)
{
    Player player(strongPlayer());
    Teammate leader(player, "小美");
    // Kept by a pointer so that the test can destroy him later and so break his connection. The
    // reference to him must not be used after that.
    auto member = std::make_unique<Teammate>(player);
    auto& second = *member;
    int64_t room = createRoom(leader);

    // A member leaves, and comes back.
    ASSERT_EQ(enter(second, room), 0);
    second.ask<msg::TeamQuitRes>(msg::TeamQuitReq());
    // Notifications are taken in the order in which they came: first the entry, then the
    // departure.
    EXPECT_EQ(leader.take<msg::TeamRoomPlayerChangeNotify>()->catalog(), JOINED);
    EXPECT_EQ(leader.take<msg::TeamRoomPlayerChangeNotify>()->catalog(), LEFT);
    ASSERT_EQ(enter(second, room), 0);

    // The leader leaves: the next member becomes the leader.
    leader.ask<msg::TeamQuitRes>(msg::TeamQuitReq());
    EXPECT_EQ(roomOf(second).leader_guid(), second.self->info().guid());
    EXPECT_FALSE(leader.ask<msg::TeamQueryRoomInfoRes>(msg::TeamQueryRoomInfoReq()).in_room());
    // He returns as an ordinary member, because the lead has passed to the other one. That is why
    // his next two requests are refused.
    ASSERT_EQ(enter(leader, room), 0);

    // Only the leader can remove a member, who is notified, or add a copy of himself.
    msg::TeamKickReq kick;
    kick.set_guid(second.self->info().guid());
    int status = 0;
    leader.ask<msg::TeamKickRes>(kick, &status);
    EXPECT_EQ(status, ROOM_LEADER_ONLY);
    msg::TeamReadyReq ghost;
    ghost.set_ghost_seat(3);
    leader.ask<msg::TeamReadyRes>(ghost, &status);
    EXPECT_EQ(status, ROOM_LEADER_ONLY);
    kick.set_guid(leader.self->info().guid());
    // Forgets the earlier comings and goings, so that the next notification taken is the one about
    // the removal.
    leader.received.clear();
    second.ask<msg::TeamKickRes>(kick, &status);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(leader.take<msg::TeamRoomPlayerChangeNotify>()->catalog(), REMOVED);

    // A member's connection is lost for long: the room goes on without him.
    ASSERT_EQ(enter(leader, room), 0);
    member.reset();
    player.waits(40);
    // With the lost member gone, the lead falls back to the one who is still there.
    EXPECT_EQ(roomOf(leader).leader_guid(), leader.self->info().guid());

    // An empty room is closed.
    leader.ask<msg::TeamQuitRes>(msg::TeamQuitReq());
    player.waits(400);
    EXPECT_EQ(enter(leader, room), ROOM_GONE);
}

TEST(Teams, RefuseToEnterARoom)
{
    Player player(strongPlayer());
    Teammate leader(player, "小美"), second(player), third(player, "小麗"), late(player, "小芳"),
        tooLow(player, "小寶", 20);
    int64_t room = createRoom(leader);
    // The settings also carry the order of the seats. 1, 2, 3 leaves everybody where he is.
    msg::TeamRoomSettingReq setting;
    for (int64_t seat : {1, 2, 3})
        setting.add_new_order(seat);
    setting.set_only_guild(true);
    leader.ask<msg::TeamRoomSettingRes>(setting);
    EXPECT_EQ(enter(second, room), ROOM_FOR_GUILD);
    setting.set_only_guild(false);
    leader.ask<msg::TeamRoomSettingRes>(setting);
    EXPECT_EQ(enter(tooLow, room), LEVEL_TOO_LOW);
    EXPECT_EQ(enter(second, room), 0);
    EXPECT_EQ(enter(third, room), 0);
    // The leader and two players hold the three seats. Unlike bots, they don't make room for
    // somebody else.
    EXPECT_EQ(enter(late, room), ROOM_FULL);
    EXPECT_EQ(enter(late, 999999), ROOM_GONE);
    int64_t own = createRoom(late);
    EXPECT_EQ(createRoom(late), own) << "a repeated request must not open a second room";
    EXPECT_EQ(enter(late, room), ROOM_FULL);
    EXPECT_EQ(roomOf(late).room_id(), own) << "must keep the old room if the other is full";
    // Entering another room takes him out of the first, where the leader and the third player
    // remain.
    EXPECT_EQ(enter(second, own), 0);
    EXPECT_EQ(roomOf(second).room_id(), own);
    EXPECT_EQ(roomOf(leader).member_info_size(), 2) << "must have left the first room";

    // Seats must be distinct and exist.
    setting.clear_new_order();
    for (int64_t seat : {2, 2, 9})
        setting.add_new_order(seat);
    int status = 0;
    leader.ask<msg::TeamRoomSettingRes>(setting, &status);
    EXPECT_NE(status, 0);
}

/// A changed client enters and leaves a stranger's room all the time.
TEST(Teams, LimitHowOftenSomebodyComes)
{
    // Entering and creating draw on one common limit. The loop uses it up, a short wait gives back
    // enough for a single new room, and the next attempt to enter is refused again.
    Player player(strongPlayer());
    Teammate leader(player), noisy(player, "小強");
    int64_t room = createRoom(leader);
    int comes = 0;
    // Counts the visits that succeed. The bound of 100 ends the loop even if nothing is ever
    // refused.
    for (; comes < 100 && enter(noisy, room) == 0; comes++)
        noisy.ask<msg::TeamQuitRes>(msg::TeamQuitReq());
    EXPECT_LT(comes, 50);
    EXPECT_EQ(createRoom(noisy), 0) << "he could invite to a new room each time";
    player.waits(4);
    int64_t own = createRoom(noisy);
    EXPECT_NE(own, 0);
    EXPECT_EQ(enter(noisy, room), proto::LIMIT_REACHED);
    EXPECT_EQ(roomOf(noisy).room_id(), own) << "must keep the old room";
}

/// Invitations from before a restart must not lead into a stranger's room.
TEST(Teams, GetANewRoomNumberAfterARestart)
{
    Player player(strongPlayer());
    // This teammate exists just for this statement, so he is gone again before the server
    // restarts.
    int64_t before = createRoom(*std::make_unique<Teammate>(player));
    player.restartsServer(2);
    Teammate other(player, "小美");
    EXPECT_GT(createRoom(other), before);
}

/// By the second tap, the button for a ghost is there.
TEST(Teams, SellNoGhostToWhoeverTapsTwiceToCreateARoom)
{
    // Two timings. With replies 0.4 seconds late and a pause of 0.7, the room has been there for
    // about 0.3 seconds at the second tap; without delay, for about 0.5. Each round needs a new
    // player who still has 100 diamonds.
    for (auto [late, pause] : {std::pair(.4, .7), {0., .5}}) {
        Player player(strongPlayer());
        openRooms(player);
        tapTwice(player, "建立房間", late, pause);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100) << late;
    }
}

/// Whoever knows the way needs half a second from the stage to the next button.
TEST(Teams, TakeAQuickTapOnAnyRoom)
{
    Player player(strongPlayer());
    Door::open(FUNCTION_TEAM);
    player.waits(1).taps("進 入");
    // Taps without the second of waiting that openRooms leaves between the stage and the next
    // button.
    screen::tap(*screen::button("快速加入"));
    player.waits(1);
    EXPECT_TRUE(player.server->rooms.isInAnyRoom(player.role()));
}

/// Two choices on a slow connection: the second request must not undo the first.
TEST(Teams, KeepBothSettingsOfTheRoom)
{
    Player player(strongPlayer());
    openRooms(player).taps("建立房間").waits(1);
    player.server->delay(2);
    // The second choice follows after 0.3 seconds, long before the reply to the first, which takes
    // 2. The room must end up with both.
    player.taps("公開房間").waits(.3).taps("人齊就走").waits(5);
    EXPECT_TRUE(roomOf(player).only_guild());
    EXPECT_TRUE(roomOf(player).auto_begin());
}

/// Somebody closes the room, opens it and closes it again before the first reply comes.
TEST(Teams, KeepTheLastOfSeveralQuickChoices)
{
    Player player(strongPlayer());
    openRooms(player).taps("建立房間").waits(1);
    player.server->delay(2);
    // An odd number of taps: for the guild, public, for the guild again. If an early reply
    // overwrote a later choice, the room could end up public.
    player.taps("公開房間").taps("公開房間").taps("公開房間").waits(5);
    EXPECT_TRUE(roomOf(player).only_guild());
}

/// The others would wait for him to get ready.
TEST(Teams, LeaveTheRoomWhenTheGameLeadsThePlayerAwayBeforeItIsReady)
{
    Player player(strongPlayer());
    openRooms(player).server->delay(3);
    player.taps("建立房間");
    app.scene->openView(HOME_VIEW);
    // Leaves time for the late reply that creates the room and for the departure that has to
    // follow it. The server must then have him in no room.
    player.waits(8);
    EXPECT_FALSE(player.server->rooms.isInAnyRoom(player.role()));
}

/// Somebody invites all to his new room, and the player follows.
static void followInvitation(Player& player, Teammate& leader)
{
    int64_t room = createRoom(leader);
    msg::TalkReq invitation;
    invitation.set_scene("world");
    // The same arguments that invitedRoom reads: first the stage, then the room.
    auto& line = *invitation.add_messages();
    line.set_message_entry(NOTICE_ENTRY_TEAM_INVITE);
    line.add_args(std::to_string(STAGE));
    line.add_args(std::to_string(room));
    leader.ask<msg::TalkRes>(invitation);
    app.chatModel->openChatDetailPanel();
    player.waits(1).taps("同行").waits(2);
}

// The list of rooms is already open under the store. The invitation must bring that screen to the
// top and show the leader's room, with the button to get ready that a member has.
TEST(Teams, ShowTheRoomOfAnInvitationWhileTheirScreenLiesBeneathAnother)
{
    Player player(strongPlayer());
    Teammate leader(player);
    openRooms(player).opens(STORE_VIEW, 0).waits(1);
    followInvitation(player, leader);
    EXPECT_EQ(app.scene->getTopViewName(), TEAM_LEVEL_VIEW.name);
    EXPECT_TRUE(player.sees("準備")) << player.reads();
}

TEST(Teams, EnterThroughAnInvitationAndGetRemoved)
{
    Player player(strongPlayer());
    Teammate leader(player);
    followInvitation(player, leader); // in the town
    EXPECT_EQ(app.scene->getTopViewName(), TEAM_LEVEL_VIEW.name) << player.reads();
    ASSERT_TRUE(player.sees("準備")) << player.reads();
    msg::TeamKickReq kick;
    kick.set_guid(player.role().info().guid());
    leader.ask<msg::TeamKickRes>(kick);
    // The notice is checked after half a second, while it is still visible, and the list of rooms
    // a second later.
    player.waits(.5);
    EXPECT_TRUE(player.sees("隊長請你離開了房間")) << player.reads();
    player.waits(1);
    EXPECT_TRUE(player.sees("建立房間")) << player.reads();
}

// Lanes count from 0, and -1 means that the player isn't in this room.
static int64_t laneOf(const msg::TeamRoomInfo& room, Player& player)
{
    auto& members = room.member_info();
    auto self = std::ranges::find(members, player.role().info().guid(), &msg::TeamRoomMember::guid);
    return self == members.end() ? -1 : self->position();
}

/// The player's figure, from the first lane.
static void dragToSecondLane()
{
    // Sends a whole gesture at fixed points of the stage, without any time passing in between. The
    // points depend on where the room's screen puts the figures.
    for (auto [phase, at] :
         {std::pair(vz::Touch::Began, vz::Vec2{318, 450}), std::pair(vz::Touch::Moved, vz::Vec2{300, 330}),
          std::pair(vz::Touch::Ended, vz::Vec2{292, 320})})
        vz::Stage::get().touch(phase, at);
}

TEST(Teams, MoveToAnotherLane)
{
    Player player(strongPlayer());
    Teammate other(player);
    openRooms(player).taps("建立房間").waits(1);
    ASSERT_EQ(enter(other, roomOf(player).room_id()), 0);
    player.waits(1);
    dragToSecondLane();
    player.waits(1);
    EXPECT_EQ(laneOf(roomOf(other), player), 1); // as other members see it
    auto order = other.take<msg::TeamRoomStatusChangeNotify>();
    ASSERT_TRUE(order);
    // The first two seats are swapped. This list counts seats from 1, while positions count from
    // 0, so lane 1 above is seat 2 here.
    EXPECT_THAT(order->new_order(), testing::ElementsAre(2, 1, 3));
}

/// On a slow connection the figure is still in the first lane, so the leader drags it again.
TEST(Teams, MoveOnceWhenDraggedTwice)
{
    // The reply takes 1.5 seconds and the second drag comes after 0.5. If both drags swapped the
    // lanes, the player would be back in the first one.
    Player player(strongPlayer());
    openRooms(player).taps("建立房間").waits(1).server->delay(1.5);
    dragToSecondLane();
    player.waits(.5);
    dragToSecondLane();
    player.waits(5);
    EXPECT_EQ(laneOf(roomOf(player), player), 1);
}

TEST(Teams, FillRoomsWithBots)
{
    Player player(strongPlayer());
    Teammate leader(player);
    int64_t room = createRoom(leader);
    auto isFull = [&] {
        // Copies the members, because the room that roomOf returns is gone at the end of this
        // statement. The leader hasn't reported himself ready, so the two ready members are the
        // bots.
        auto members = roomOf(leader).member_info();
        return members.size() == 3 && std::ranges::count_if(members, &msg::TeamRoomMember::ready) == 2;
    };
    player.waitsFor(isFull, 20);
    // After this the first talk to arrive is the leader's own line, which the server sends back to
    // him, and the second is a bot's answer.
    leader.received.clear();
    msg::TeamTalkReq talk;
    auto& line = *talk.add_messages();
    line.set_message_entry(NOTICE_ENTRY_TEXT);
    line.add_args("誰走中間？");
    leader.ask<msg::TeamTalkRes>(talk);
    player.waits(6);
    EXPECT_EQ(leader.take<msg::TalkNotify>()->messages(0).sender().id(), leader.self->info().id());
    EXPECT_TRUE(server::isBot(leader.take<msg::TalkNotify>()->messages(0).sender().id()));

    // The leader has index 0, so index 1 is a bot. It is copied because its guid is still needed
    // after the bot has left.
    auto bot = roomOf(leader).member_info(1);
    msg::TeamKickReq kick;
    kick.set_guid(bot.guid());
    leader.ask<msg::TeamKickRes>(kick);
    EXPECT_EQ(roomOf(leader).member_info_size(), 2);
    player.waits(30); // another bot joins
    auto now = roomOf(leader);
    EXPECT_EQ(now.room_id(), room);
    EXPECT_EQ(now.member_info_size(), 3);
    // The free seat must go to a different bot than the one that was sent away.
    EXPECT_EQ(std::ranges::count(now.member_info(), bot.guid(), &msg::TeamRoomMember::guid), 0);
}

/// The playback must end like the computed fight, in whatever order the single fights end.
TEST(Teams, PlayBackToTheComputedResult)
{
    // At level 30 some stages are won and others lost. The last two checks make sure of this,
    // since otherwise one of the outcomes would go untested.
    Player player(strongPlayer(30));
    int64_t wins = 0, fights = 0;
    for (auto& stage : app.configUtils->getTable<table::TeamstageInfo>()) {
        SCOPED_TRACE(stage.entry());
        std::vector<server::TeamLane> lanes;
        for (auto& bot : player.server->bots.similarPlayers(player.role(), 3))
            lanes.push_back({bot});
        auto result = server::fightStage(stage, lanes);
        ASSERT_TRUE(result);
        wins += result->win();
        fights++;
        // The data points to the table's row but has its own copy of the result.
        auto data = std::make_shared<const TeamFieldData>(TeamFieldData{&stage, *result});
        TeamPVEFieldModel model(data);
        // Begins the first turn. Later turns begin in the loop, whenever the model reports that a
        // turn was won.
        model.continueNextTurn();
        std::deque<int> running;
        size_t shown = 0;
        auto state = TeamPVEFieldModel::GAME_STATE_FIGHTING;
        while (state == TeamPVEFieldModel::GAME_STATE_FIGHTING || state == TeamPVEFieldModel::GAME_STATE_WIN_TURN) {
            if (state == TeamPVEFieldModel::GAME_STATE_WIN_TURN)
                model.continueNextTurn();
            for (int lane = 2; lane >= 0; lane--) // not in the server's order
                if (auto fight = model.nextFight(lane)) {
                    model.markFighting(*fight);
                    running.push_front(lane); // the last one ends first
                    shown++;
                }
            // Stops the test if the model waits for a fight that it doesn't offer. Without this,
            // front() would be called on an empty queue.
            ASSERT_FALSE(running.empty()) << "no fight can start";
            model.dealAfterBattleEnd(running.front());
            running.pop_front();
            state = model.getCurFightStatus();
        }
        EXPECT_EQ(state == TeamPVEFieldModel::GAME_STATE_WIN, result->win());
        // Each fight that the server computed must be played exactly once: none skipped, none
        // repeated.
        EXPECT_EQ(shown, result->fight_result_size());
    }
    EXPECT_GT(wins, 0);
    EXPECT_LT(wins, fights);
}

/// In one lane the last hero and the last monster fell together, the other lanes were won.
TEST(Teams, WinWhenBothSidesFellInALane)
{
    Player player(strongPlayer());
    // Stage and result are built by hand, because this outcome is rare in computed fights: one
    // monster in each of three lanes, and a single fight for each.
    table::TeamstageInfo stage;
    msg::TeamFightResult result;
    for (int64_t lane = 0; lane < 3; lane++) {
        stage.add_group(1);
        result.add_players()->set_player_idx(lane);
        auto& fight = *result.add_fight_result();
        fight.set_turn(1);
        fight.set_player_idx(lane);
        fight.set_npc_idx(lane);
        fight.set_idx(1);
        // Lane 0 counts as not won, since the hero fell too. Lanes 1 and 2 are won.
        fight.set_win(lane > 0);
        // Just the greatest health is set, so the monster has none left. This is how the model can
        // tell that it fell, even in the lane that wasn't won.
        fight.mutable_npc_delta()->add_deltas()->set_max_hp(100);
    }
    auto& invalid = *result.add_fight_result(); // a lane that doesn't exist
    invalid.set_player_idx(7);
    invalid.set_npc_idx(1);
    // The data keeps the stage's address, so the stage must live at least as long as the model.
    TeamPVEFieldModel model(std::make_shared<const TeamFieldData>(TeamFieldData{&stage, result}));
    model.continueNextTurn();
    for (int lane = 0; lane < 3; lane++) {
        auto fight = model.nextFight(lane);
        ASSERT_TRUE(fight);
        model.markFighting(*fight);
        model.dealAfterBattleEnd(lane);
    }
    // The lane without a winner must not cost the victory, and the fight in lane 7 must not
    // disturb the count.
    EXPECT_EQ(model.getCurFightStatus(), TeamPVEFieldModel::GAME_STATE_WIN);
}

/// Each player has a number of fights a day. Prizes are doubled at noon, the first win brings more, and helpers
/// without a fight left get nothing.
TEST(Teams, CountFightsAndGivePrizes)
{
    Player player(strongPlayer());
    advanceToNoon(player);
    Teammate other(player);
    auto& role = player.role();
    // With one fight left, the first round uses up the last one and the second shows the player as
    // a mere helper.
    player.changes([](server::Player& role) { teamRecord(role).set_rest_fight_times(1); });
    auto stage = app.configUtils->getTeamStageInfo(STAGE);
    // The first item of the stage's first drop serves as the measure: its amount is compared
    // before and after each fight.
    auto prize = app.roleModel->getItemsByDropId(stage->first_drop())[0].refer();
    // The teammate has to get ready before each start. The result is taken from his messages, so
    // he must have received one when the waits are over.
    auto startFight = [&] {
        msg::TeamReadyReq ready;
        ready.set_ready(true);
        other.send(ready);
        player.waits(.5).taps("出 發").waits(2);
        return *other.take<msg::TeamFightResultNotify>();
    };
    openRooms(player).taps("建立房間").waits(1);
    ASSERT_EQ(enter(other, roomOf(player).room_id()), 0);
    // Adds a ghost, the copy of the player himself, for 20 of his 100 diamonds.
    player.waits(.5).taps("影子").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 80);
    int64_t before = player.owns(prize);
    auto first = startFight();
    ASSERT_TRUE(first.result().win());
    EXPECT_TRUE(first.result().extra_up());
    // The first win brings 10. Each win brings 3 or 6, which is doubled.
    EXPECT_THAT(player.owns(prize) - before, testing::AnyOf(10 + 2 * 3, 10 + 2 * 6));
    EXPECT_EQ(teamRecord(role).rest_fight_times(), 0);
    EXPECT_EQ(teamRecord(role).last_stage(), STAGE + 1000);

    player.waits(30).taps("繼續").waits(1).tapsPicture("ui/flip_back").waits(2).taps("繼續").waits(2);
    // Measured again, because the first fight and the card picked after it may have brought more
    // of this item.
    before = player.owns(prize);
    auto second = startFight();
    EXPECT_TRUE(second.result().prizes_up().empty());
    EXPECT_EQ(player.owns(prize), before);

    // The next day there are three fights again.
    player.server->setTime(player.server->now() + 24 * 3600);
    player.waits(2);
    EXPECT_EQ(teamRecord(role).rest_fight_times(), 3);
}

/// The connection breaks before the first result arrives, and again after the second fight, which isn't shown twice:
/// not even by a screen that was opened since.
TEST(Teams, ShowEachFightOnceDespiteLostConnections)
{
    // The first round loses the connection between the server's calculation and the arrival of the
    // result, the second runs undisturbed. Both must show their fight once.
    Player player(strongPlayer());
    openRooms(player).taps("建立房間").waits(1).taps("影子").waits(20);
    auto isShown = [] { return app.scene->getTopViewName() == TEAM_FIELD_VIEW.name; };
    for (bool isLost : {true, false}) {
        SCOPED_TRACE(isLost);
        int64_t left = teamRecord(player.role()).rest_fight_times() - 1;
        // The delay holds the result back for 2 seconds. The number of fights on the server drops
        // at once, which tells the test that the fight is computed and that it is time to cut.
        player.server->delay(isLost ? 2 : 0);
        player.taps("出 發").waitsFor([&] { return teamRecord(player.role()).rest_fight_times() == left; });
        if (isLost)
            player.server->cut();
        player.server->delay(0);
        player.waitsFor(isShown);
        player.waitsFor([&] { return player.sees("繼續"); }, 60).taps("繼續").waits(1);
        player.tapsPicture("ui/flip_back").waits(2).taps("繼續").waits(2);
    }
    // A newly opened screen can't know from its own past what was shown. After the cut it gets 8
    // seconds to connect again, and must not start the old fight.
    app.scene->popView();
    player.waits(1).opens(TEAM_LEVEL_VIEW, {}).waits(1);
    player.server->cut();
    player.waits(8);
    EXPECT_FALSE(isShown()) << player.reads();
}

/// Watches one of the single fights, then goes back to the whole fight and to the room.
TEST(Teams, WatchASingleFightAndReturn)
{
    Player player(strongPlayer());
    openRooms(player).taps("建立房間").waits(20).taps("出 發").waits(30);
    player.taps("戰況").waits(1);
    player.taps(*app.scene->find([](vz::Node& node) { // the first in the list
        auto picture = dynamic_cast<vz::Sprite*>(&node);
        return picture && picture->isSeen() && picture->path() == "ui/func_replay";
    }));
    player.waits(2);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    // This fight is played in full, so up to ten minutes are allowed for it.
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4);
    ASSERT_EQ(app.scene->getTopViewName(), TEAM_FIELD_VIEW.name) << player.reads();
    // The list of single fights must still be open, as it was before the player went to watch one.
    EXPECT_TRUE(player.sees("第 1 場")) << player.reads();
    player.goesBack().waits(1).taps("再看一次").waits(2);
    // The button to go on comes at the end of the playback, so its absence shows that the fight
    // really runs again.
    EXPECT_FALSE(player.sees("繼續")) << player.reads();
    player.waitsFor([&] { return player.sees("繼續"); }, 120).waits(2).taps("繼續").waits(1);
    player.tapsPicture("ui/flip_back").waits(2).taps("繼續").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), TEAM_LEVEL_VIEW.name);
    EXPECT_TRUE(player.sees("離開")) << "must still be in the room\n" << player.reads();

    // The room is kept while the player is in the town, and gone after a restart of the server.
    player.taps("離開").waits(1).taps("建立房間").waits(1);
    app.scene->popView();
    player.waits(1).opens(TEAM_LEVEL_VIEW, {}).waits(1);
    EXPECT_TRUE(player.sees("離開")) << player.reads();
    player.restartsServer(5);
    // The client has to find out by itself that the restarted server no longer knows the room, and
    // offer to create one.
    player.waitsFor([&] { return player.sees("建立房間"); }, 60);
}
