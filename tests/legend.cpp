/*
 * Tests the battlefield from both ends: a Player taps through the game's screens, while a
 * FieldPlayer sends requests to the same servers and looks at the raw replies. A FieldPlayer gets
 * an address and a key from findMatch, connects with enter, and then talks through askField or
 * directly through its connection. Time advances only when a test lets it pass, with the waits of
 * the player or with letPass, which also steps the second player's connections. The first test
 * needs no server: it pins down how directions, positions and frames are packed into numbers.
 */
#include "app/manager/constants/fights.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/battlefield.h"
#include "app/manager/screens/modes.h"
#include "app/models/home/Door.h"
#include "app/rules/battlefield.h"
#include "app/views/battlefield/map.h"
#include "message/battle.pb.h"
#include "other_player.h"
#include "server/BattlefieldServer.h"
#include "table/spells.pb.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include <gmock/gmock.h>

namespace {

using Config = LegendOfEmpireConfig;

constexpr int64_t LEVEL = 50;

Player::Options strongPlayer()
{
    return {.level = LEVEL, .prepare = copyBotHeroes};
}

/// Another player with two connections: to the game server and to the battlefield server.
struct FieldPlayer : OtherPlayer
{
    // Uses the server of the given player, so that the two can meet there.
    explicit FieldPlayer(Player& player, const char* name = "小華")
        : OtherPlayer(*player.server, name, LEVEL), player(player)
    {}
    void letPass(double seconds)
    {
        // The game and the connections advance together in slices of .05 seconds, so none of them
        // lags behind by the whole wait. The battlefield connection is left out as long as there
        // is none.
        for (double left = seconds; left > 0; left -= .05) {
            player.step(.05);
            step(1);
            if (connection)
                connection->step(1);
        }
    }
    msg::BattleField findMatch()
    {
        // The reply is not enough: the battlefield comes in a notification, for which 3 seconds
        // are left. Without it the test fails, and the caller gets an empty battlefield.
        ask<msg::BattleMatchRes>(msg::BattleMatchReq());
        letPass(3);
        auto found = take<msg::BattleMatchSuccessNotify>();
        EXPECT_TRUE(found);
        return found ? found->battle_field() : msg::BattleField();
    }
    /// Enters a battlefield; returns the reply's status.
    int enter(const msg::BattleField& place, int64_t owner = 0)
    {
        // Takes the port from an address such as "host:8123", here 8123. An address without a
        // colon makes at throw.
        auto port = vz::toNumber(vz::split(place.addr(), ":").at(1)).value_or(0);
        connection = std::make_unique<Client>(server, static_cast<uint16_t>(port));
        msg::BattlefieldEnterReq entry;
        // With 0 he enters as himself; another id lets a test try a key that belongs to someone
        // else.
        entry.set_owner(owner ? owner : self->info().id());
        entry.set_key(place.key());
        // Differs from the success 0 until a reply sets it, so that silence isn't taken for an
        // entry.
        int status = -1;
        room = askField<msg::BattlefieldEnterRes>(entry, &status).room();
        return status;
    }
    /// Sends a request to the battlefield server.
    template<class Reply>
    Reply askField(const google::protobuf::Message& request, int* status = nullptr)
    {
        connection->send(request);
        letPass(.3);
        auto reply = connection->take<Reply>(status);
        EXPECT_TRUE(reply) << "no reply to " << request.GetTypeName();
        return reply.value_or(Reply());
    }
    // Null if the player is in neither team. The pointer leads into room and is valid until the
    // next enter replaces that.
    const msg::BattlefieldMember* member(const server::Player& who)
    {
        for (auto team : {&room.team_a(), &room.team_b()})
            for (auto& each : *team)
                if (each.guid() == const_cast<server::Player&>(who).info().guid())
                    return &each;
        return nullptr;
    }

    Player& player;
    std::unique_ptr<Client> connection;
    // The state on entering; the frames that come later don't change it.
    msg::BattlefieldRoom room;
};

}

TEST(Battlefield, PacksNumbers)
{
    // x and y are stored without sign as thousandths, 14 bits each, below a code for the signs: .3
    // and -.8 give 300, 800 and code 2. In the last row .4 thousandths is cut to 0, so it is the
    // only one where backX differs from x.
    struct
    {
        double x, y;
        int64_t packed;
        double backX, backY;
    } constexpr DIRECTIONS[] = {
        {0, 0, 0, 0, 0},
        {-.5, 0, 500 << 14, -.5, 0},
        {.3, -.8, (2 << 28) + (300 << 14) + 800, .3, -.8},
        {0, 1, (1 << 28) + 1000, 0, 1},
        {0, -1, (int64_t{3} << 28) + 1000, 0, -1},
        {1, 0, (2 << 28) + (1000 << 14), 1, 0},
        {-.0004, .9, 900, 0, .9},
    };
    for (auto& each : DIRECTIONS) {
        EXPECT_EQ(Config::dirClientToServer(each.x, each.y), each.packed);
        auto back = Config::dirServerToClient(each.packed);
        EXPECT_DOUBLE_EQ(back.x, each.backX);
        EXPECT_DOUBLE_EQ(back.y, each.backY);
    }
    // Whole units only: 250.7 becomes 250 and 99.2 becomes 99, with the road above them from bit
    // 28 on.
    EXPECT_EQ(Config::posClientToServer(1, 250.7, 99.2), (1 << 28) + (250 << 14) + 99);
    // 16383 is 2^14 - 1, the largest number that fits its field, and must not spill into the
    // neighbouring one.
    auto corner = Config::posServerToClient(Config::posClientToServer(2, 16383, 16383));
    EXPECT_EQ(std::tuple(corner.road, corner.x, corner.y), std::tuple(2, 16383., 16383.));
    // The frame takes the low 16 bits: 3 * 65536 + 123 = 196731. The highest frame, 65535, must
    // leave the move number as it is.
    EXPECT_EQ(Config::frameClientToServer(3, 123), (3 << 16) + 123);
    auto moment = Config::frameServerToClient((1 << 16) + 65535);
    EXPECT_EQ(std::pair(moment.moveNum, moment.frame), std::pair(int64_t{1}, int64_t{65535}));
}

TEST(Battlefield, RequiresItsKey)
{
    Player player(strongPlayer());
    FieldPlayer other(player);
    auto place = other.findMatch();
    auto wrong = place;
    // As long as the real key, so that its content decides and not its length.
    wrong.set_key(std::string(place.key().size(), 'a'));
    EXPECT_NE(other.enter(wrong), 0);
    // The right key, but with the id of another player.
    EXPECT_NE(other.enter(place, player.role().info().id()), 0);

    // Before entering, only pings are allowed.
    msg::BattlefieldMoveReq move;
    other.enter(wrong);
    // A fresh connection on which nobody has asked to enter, unlike the one that enter has just
    // made.
    other.connection = std::make_unique<Client>(
        other.server, static_cast<uint16_t>(*vz::toNumber(vz::split(place.addr(), ":").at(1))));
    other.askField<msg::BattlefieldPingRes>(msg::BattlefieldPingReq());
    // Sent without askField, which would fail for want of a reply: the server closes the
    // connection instead.
    other.connection->send(move);
    other.letPass(1);
    EXPECT_EQ(other.connection->link.state(), vz::TcpConnection::State::Closed);

    // The key can be used again until the battlefield ends; a new connection replaces the old one.
    EXPECT_EQ(other.enter(place), 0);
    // Moved away, because enter would destroy it, and then nobody could see the server close it.
    auto first = std::move(other.connection);
    EXPECT_EQ(other.enter(place), 0);
    other.letPass(1);
    // letPass steps only the current connection, so the old one needs its own step to notice that
    // it was closed.
    first->step(5);
    EXPECT_EQ(first->link.state(), vz::TcpConnection::State::Closed);
    EXPECT_EQ(other.connection->link.state(), vz::TcpConnection::State::Open);
    EXPECT_EQ(other.ask<msg::BattleEnterRes>(msg::BattleEnterReq()).battle_field().key(), place.key());
}

/// One player uses the game's screens, the other only sends requests. They are on two sides, walk towards each other,
/// and fight.
TEST(Battlefield, LetsTwoPlayersFight)
{
    Player player(strongPlayer());
    FieldPlayer other(player);
    Door::open(FUNCTION_BATTLEFIELD);
    player.waits(1).taps("開始配對");
    auto place = other.findMatch();
    ASSERT_EQ(other.enter(place), 0);
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(1);

    // Both point into other.room, which stays as it is because enter isn't called again in this
    // test.
    auto foe = other.member(player.role()), self = other.member(*other.self);
    ASSERT_TRUE(foe && self);
    bool isSelfInA = std::ranges::find(other.room.team_a(), self->number(), &msg::BattlefieldMember::number) !=
                     other.room.team_a().end();
    bool isFoeInA = std::ranges::find(other.room.team_a(), foe->number(), &msg::BattlefieldMember::number) !=
                    other.room.team_a().end();
    EXPECT_NE(isSelfInA, isFoeInA);

    // The other player follows until the server accepts his attack, through gates if they are on different roads.
    msg::BattlefieldFightReq attack;
    attack.set_guid(foe->guid());
    // Finds a figure on the first player's screen, or null. Positions are read there, since the
    // other player keeps no map of his own.
    auto roleOf = [](int64_t number) {
        auto view = app.scene->getView(LEGEND_OF_EMPIRE_VIEW.name);
        return dynamic_cast<battlefield::LegendOfEmpireRole*>(view->find([=](vz::Node& node) {
            auto role = dynamic_cast<battlefield::LegendOfEmpireRole*>(&node);
            return role && role->getData().number() == number;
        }));
    };
    ASSERT_TRUE(roleOf(self->number()));
    auto follow = [&] {
        auto from = roleOf(self->number())->getCurPosition(), to = roleOf(foe->number())->getCurPosition();
        auto goal = to;
        int64_t gate = 0;
        if (from.road != to.road) {
            auto road = BattlefieldRoad::read(1, from.road);
            for (auto& build : road.build) {
                auto row = app.configUtils->getBattleBuildById(build.id);
                // arg(0) is compared as the road behind the gate. On the way from road 1 to road 3
                // a gate with 2 fits, as 2 > 1 and 3 > 1 agree; one with 0 doesn't. The first that
                // fits becomes the goal.
                bool isOnTheWay =
                    row->catalog() == Config::transmit_catalog && (row->arg(0) > from.road) == (to.road > from.road);
                if (isOnTheWay && !gate) {
                    gate = build.id;
                    goal = build.at;
                }
            }
        }
        // Makes a direction of length 1: a goal 300 and 400 away gives .6 and .8. The minimum of 1
        // avoids a division by zero when he stands on the goal.
        double x = goal.x - from.x, y = goal.y - from.y, distance = std::max(1., std::hypot(x, y));
        msg::BattlefieldMoveReq move;
        move.set_dir(Config::dirClientToServer(x / distance, y / distance));
        other.connection->send(move);
        if (gate && distance < 100) {
            msg::BattlefieldTransferReq transfer;
            transfer.set_id(gate);
            other.connection->send(transfer);
        }
    };
    std::optional<msg::BattlefieldFightOp> end;
    // At most 600 passes of .3 seconds, so 180 seconds of game time.
    for (int tries = 0; tries < 600 && !end; tries++) {
        // Leaves only the packets of this pass to search. Replies to the attacks and moves are
        // dropped here too.
        other.connection->received.clear();
        other.connection->send(attack);
        follow();
        other.letPass(.3);
        // Bots fight as well, so the attacker, the defender and the completed state must all
        // match.
        for (auto& packet : other.connection->received)
            if (auto frame = dynamic_cast<msg::BattlefieldFrameNotify*>(packet.body.get()))
                for (auto& op : frame->ops())
                    if (op.has_fight_op() && op.fight_op().status() == Config::option_type_battle_complete &&
                        op.fight_op().attacker() == self->number() && op.fight_op().defender() == foe->number())
                        end = op.fight_op();
    }
    ASSERT_TRUE(end);
    player.waits(.3);
    EXPECT_TRUE(player.sees("戰鬥結束")) << player.reads();

    // Both can watch the fight, and the player returns to the battlefield.
    msg::FightReporterReq report;
    report.add_reporter_ids(end->fight_result().reporter_id());
    // The fight took place on the battlefield server, but its report is fetched from the game
    // server, so the result must have got there.
    EXPECT_EQ(other.ask<msg::FightReporterRes>(report).results(0).result(), end->fight_result().result());
    player.taps("戰況").waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; });
    player.waitsFor([&] { return player.sees("繼續"); }, 200).waits(3).taps("繼續");
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(2);
    EXPECT_TRUE(roleOf(self->number()));
}

/// A restarted server no longer knows who was waiting for a match.
TEST(Battlefield, FindsAMatchAfterARestart)
{
    Player player(strongPlayer());
    Door::open(FUNCTION_BATTLEFIELD);
    // The button isn't tapped again after the restart: the game has to repeat the search by
    // itself.
    player.waits(1).taps("開始配對").restartsServer(2);
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }, 40);
    EXPECT_FALSE(player.sees("開始配對"));
}

/// The reply is lost, and the player is offline when the battlefield would be found.
TEST(Battlefield, FindsAMatchAfterALostConnection)
{
    Player player(strongPlayer());
    player.opens(LEGEND_VIEW);
    // Holds the reply back for 2 seconds, so that the cut comes while it is still under way.
    player.server->delay(2);
    player.taps("開始配對");
    // Has to come before the cut, or the game could reconnect at once.
    player.server->refuseConnections(true);
    player.server->cut();
    player.server->delay(0);
    player.waits(6);
    player.server->refuseConnections(false);
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }, 30);
}

/// The player calls the search off and begins again before the first reply has come.
TEST(Battlefield, FindsAMatchAfterASecondThought)
{
    Player player(strongPlayer());
    player.opens(LEGEND_VIEW);
    // The three taps take 1 second together, so the reply to the first search comes when the
    // second has already begun.
    player.server->delay(5);
    player.taps("開始配對").waits(.5).taps("取消").waits(.5).taps("開始配對");
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }, 40);
}

/// However the battlefield ends, the player returns to the previous screen. After the connection is lost, the map stays
/// until the player leaves it.
TEST(Battlefield, ReturnsToThePreviousScreen)
{
    auto seesConnectionLost = [](Player& player) {
        player.waits(1);
        EXPECT_TRUE(player.sees("連線斷了")) << player.reads();
        EXPECT_EQ(app.scene->getTopViewName(), LEGEND_OF_EMPIRE_VIEW.name);
        player.goesBack();
    };
    struct
    {
        const char* name;
        std::function<void(Player&)> leave;
    } const CASES[] = {
        {"left", [](Player& player) { player.goesBack(); }},
        {"connection lost",
         [&](Player& player) {
             app.sockets->disconnect(SOCKET_LEGEND_OF_EMPIRE);
             seesConnectionLost(player);
         }},
        {"time over",
         [](Player& player) {
             player.waitsFor([&] { return player.sees("戰場結束"); }, 130);
             EXPECT_TRUE(player.sees("戰場結束")) << player.reads();
         }},
        {"server stopped",
         [&](Player& player) {
             // Destroys the server for good, so this has to be the last case.
             player.server.reset();
             seesConnectionLost(player);
         }},
    };
    Player player(strongPlayer());
    // Less than the 130 seconds for which the case "time over" waits.
    player.server->battlefields->lasts = 120;
    for (auto& [name, leave] : CASES) {
        SCOPED_TRACE(name);
        player.opens(CHALLENGE_SELECT_VIEW).taps("戰場").waits(1);
        // The button may lead straight to the map; only the search screen has something to tap.
        if (app.scene->getTopViewName() == LEGEND_VIEW.name)
            player.taps("開始配對");
        player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(3);
        EXPECT_TRUE(player.sees("ping:")) << player.reads();
        leave(player);
        player.waits(1);
        EXPECT_EQ(app.scene->getTopViewName(), CHALLENGE_SELECT_VIEW.name);
        EXPECT_FALSE(app.sockets->isConnected(SOCKET_LEGEND_OF_EMPIRE));
        app.scene->popView();
        player.waits(1);
    }
}

/// An invalid key, and addresses without a server.
TEST(Battlefield, RefusesInvalidKeysAndAddresses)
{
    Player player(strongPlayer());
    FieldPlayer other(player);
    auto place = other.findMatch();
    place.set_key("old");
    player.opens(LEGEND_OF_EMPIRE_VIEW, place).waitsFor([&] { return player.sees("已經結束"); }).waits(1);
    EXPECT_NE(app.scene->getTopViewName(), LEGEND_OF_EMPIRE_VIEW.name);
    // There is no colon and so no port in it. The game is expected to give up by itself, unlike
    // with the address below.
    place.set_addr("nowhere");
    player.opens(LEGEND_OF_EMPIRE_VIEW, place).waitsFor([&] { return player.sees("一直連不上"); }, 10).waits(1);
    EXPECT_NE(app.scene->getTopViewName(), LEGEND_OF_EMPIRE_VIEW.name);
    place.set_addr("127.0.0.1:1"); // tries again and again, until the player leaves
    player.opens(LEGEND_OF_EMPIRE_VIEW, place).waits(20);
    EXPECT_TRUE(player.sees("正在重新連線")) << player.reads();
    player.goesBack().waits(1);
    EXPECT_NE(app.scene->getTopViewName(), LEGEND_OF_EMPIRE_VIEW.name);
}

/// While the player is away, his figure walks on, and after a while it acts by itself.
TEST(Battlefield, StandsStillWhenThePlayerComesBack)
{
    Player player(strongPlayer());
    FieldPlayer other(player);
    auto place = other.findMatch();
    ASSERT_EQ(other.enter(place), 0);
    for (double away : {3, 20, 21, 22, 23}) {
        SCOPED_TRACE(away);
        msg::BattlefieldMoveReq move;
        move.set_dir(Config::dirClientToServer(1, 0));
        other.askField<msg::BattlefieldMoveRes>(move);
        // Drops the connection without asking to leave, so his figure stays behind; letPass goes
        // on without it.
        other.connection = {};
        other.letPass(away);
        ASSERT_EQ(other.enter(place), 0);
        // 0 means standing: the packed direction (1, 0) in which he was walking is not 0.
        EXPECT_EQ(other.member(*other.self)->stats().dir(), 0);
    }
}

TEST(Battlefield, HasActiveBots)
{
    Player player(strongPlayer());
    FieldPlayer other(player);
    ASSERT_EQ(other.enter(other.findMatch()), 0);
    EXPECT_GE(other.room.team_a_size() + other.room.team_b_size(), 18);
    std::map<int64_t, int> kinds;
    std::set<int64_t> moving;
    int won = 0;
    int64_t points = 0;
    // Nobody takes the frames during this minute, so they pile up in received for the loop below.
    other.letPass(60);
    for (auto& packet : other.connection->received)
        if (auto frame = dynamic_cast<msg::BattlefieldFrameNotify*>(packet.body.get())) {
            // Overwritten by each frame, so the last one gives the final score.
            points = frame->points_a() + frame->points_b();
            for (auto& op : frame->ops()) {
                kinds[op.catalog()]++;
                if (op.has_move_op() && op.move_op().dir())
                    moving.insert(op.move_op().number());
                won += op.fight_op().fight_result().result() == FIGHT_WIN;
            }
        }
    // Each win that was seen must have brought at least 10 points: 2 wins need 20.
    EXPECT_GE(points, 10 * won);
    EXPECT_GE(moving.size(), 20u);
    EXPECT_GE(won, 2);
    // Relies on consecutive numbers from transmit to buff. A kind that never came is created as 0
    // by the map and fails.
    for (int64_t kind = Config::option_type_transmit; kind <= Config::option_type_buff; kind++)
        EXPECT_GT(kinds[kind], 0) << kind;
}
