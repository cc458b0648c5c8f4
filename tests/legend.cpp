#include "app/manager/constants/fights.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/battlefield.h"
#include "app/manager/screens/modes.h"
#include "app/models/home/Door.h"
#include "app/rules/battlefield.h"
#include "app/views/battlefield/pieces.h"
#include "companion.h"
#include "message/battle.pb.h"
#include "server/BattlefieldServer.h"
#include "table/spells.pb.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include <gmock/gmock.h>

namespace {

using Config = LegendOfEmpireConfig;

constexpr int64_t LEVEL = 50;

Player::Options captain()
{
    return {.level = LEVEL, .prepare = practised};
}

/// Somebody at his own game, with the line to the battlefield beside that to the game.
struct Guest : Companion
{
    explicit Guest(Player& player, const char* name = "小華") : Companion(*player.server, name, LEVEL), world(player) {}
    void passes(double seconds)
    {
        for (double left = seconds; left > 0; left -= .05) {
            world.step(.05);
            steps(1);
            if (field)
                field->steps(1);
        }
    }
    msg::BattleField matches()
    {
        ask<msg::BattleMatchRes>(msg::BattleMatchReq());
        passes(3);
        auto found = next<msg::BattleMatchSuccessNotify>();
        EXPECT_TRUE(found);
        return found ? found->battle_field() : msg::BattleField();
    }
    /// 0, or why he isn't let in.
    int enters(const msg::BattleField& place, int64_t owner = 0)
    {
        auto port = vz::toNumber(vz::split(place.addr(), ":").at(1)).value_or(0);
        field = std::make_unique<Client>(server, static_cast<uint16_t>(port));
        msg::BattlefieldEnterReq entry;
        entry.set_owner(owner ? owner : self->info().id());
        entry.set_key(place.key());
        int status = -1;
        room = asksThere<msg::BattlefieldEnterRes>(entry, &status).room();
        return status;
    }
    /// On the field's own line.
    template<class Reply>
    Reply asksThere(const google::protobuf::Message& request, int* status = nullptr)
    {
        field->say(request);
        passes(.3);
        auto reply = field->next<Reply>(status);
        EXPECT_TRUE(reply) << "no answer to " << request.GetTypeName();
        return reply.value_or(Reply());
    }
    const msg::BattlefieldMember* member(const server::Player& who)
    {
        for (auto team : {&room.team_a(), &room.team_b()})
            for (auto& each : *team)
                if (each.guid() == const_cast<server::Player&>(who).info().guid())
                    return &each;
        return nullptr;
    }

    Player& world;
    std::unique_ptr<Client> field;
    msg::BattlefieldRoom room;
};

}

TEST(Battlefield, NumbersShareOne)
{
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
    EXPECT_EQ(Config::posClientToServer(1, 250.7, 99.2), (1 << 28) + (250 << 14) + 99);
    auto corner = Config::posServerToClient(Config::posClientToServer(2, 16383, 16383));
    EXPECT_EQ(std::tuple(corner.road, corner.x, corner.y), std::tuple(2, 16383., 16383.));
    EXPECT_EQ(Config::frameClientToServer(3, 123), (3 << 16) + 123);
    auto moment = Config::frameServerToClient((1 << 16) + 65535);
    EXPECT_EQ(std::pair(moment.moveNum, moment.frame), std::pair(int64_t{1}, int64_t{65535}));
}

TEST(Battlefield, OnlyTheKeyOpensIt)
{
    Player player(captain());
    Guest guest(player);
    auto place = guest.matches();
    auto wrong = place;
    wrong.set_key(std::string(place.key().size(), 'a'));
    EXPECT_NE(guest.enters(wrong), 0);
    EXPECT_NE(guest.enters(place, player.role().info().id()), 0);

    // Whoever hasn't shown his key may ask whether the server lives, and no more.
    msg::BattlefieldMoveReq move;
    guest.enters(wrong);
    guest.field = std::make_unique<Client>(guest.server,
                                           static_cast<uint16_t>(*vz::toNumber(vz::split(place.addr(), ":").at(1))));
    guest.asksThere<msg::BattlefieldPingRes>(msg::BattlefieldPingReq());
    guest.field->say(move);
    guest.passes(1);
    EXPECT_EQ(guest.field->link.state(), vz::TcpLink::State::Closed);

    // The key holds for as long as the field; the newest line counts.
    EXPECT_EQ(guest.enters(place), 0);
    auto first = std::move(guest.field);
    EXPECT_EQ(guest.enters(place), 0);
    guest.passes(1);
    first->steps(5);
    EXPECT_EQ(first->link.state(), vz::TcpLink::State::Closed);
    EXPECT_EQ(guest.field->link.state(), vz::TcpLink::State::Open);
    EXPECT_EQ(guest.ask<msg::BattleEnterRes>(msg::BattleEnterReq()).battle_field().key(), place.key());
}

/// One at his game, the other by hand: they are on two sides, march towards each other, and fight.
TEST(Battlefield, TwoPlayersMeetAndFight)
{
    Player player(captain());
    Guest guest(player);
    Door::open(FUNCTION_BATTLEFIELD);
    player.waits(1).taps("開始配對");
    auto place = guest.matches();
    ASSERT_EQ(guest.enters(place), 0);
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(1);

    auto foe = guest.member(player.role()), self = guest.member(*guest.self);
    ASSERT_TRUE(foe && self);
    bool isSelfInA = std::ranges::find(guest.room.team_a(), self->number(), &msg::BattlefieldMember::number) !=
                     guest.room.team_a().end();
    bool isFoeInA = std::ranges::find(guest.room.team_a(), foe->number(), &msg::BattlefieldMember::number) !=
                    guest.room.team_a().end();
    EXPECT_NE(isSelfInA, isFoeInA);

    // He goes after the player, over the gates if need be, until the server lets him strike.
    msg::BattlefieldFightReq strike;
    strike.set_guid(foe->guid());
    auto roleOf = [](int64_t number) {
        auto view = app.scene->getView(LEGEND_OF_EMPIRE_VIEW.name);
        return dynamic_cast<battlefield::LegendOfEmpireRole*>(view->find([=](vz::Node& node) {
            auto role = dynamic_cast<battlefield::LegendOfEmpireRole*>(&node);
            return role && role->getData().number() == number;
        }));
    };
    ASSERT_TRUE(roleOf(self->number()));
    auto chase = [&] {
        auto from = roleOf(self->number())->getCurPosition(), to = roleOf(foe->number())->getCurPosition();
        auto goal = to;
        int64_t gate = 0;
        if (from.road != to.road) {
            auto road = BattlefieldRoad::read(1, from.road);
            for (auto& build : road.build) {
                auto row = app.configUtils->getBattleBuildById(build.id);
                bool isOnTheWay =
                    row->catalog() == Config::transmit_catalog && (row->arg(0) > from.road) == (to.road > from.road);
                if (isOnTheWay && !gate) {
                    gate = build.id;
                    goal = build.at;
                }
            }
        }
        double x = goal.x - from.x, y = goal.y - from.y, way = std::max(1., std::hypot(x, y));
        msg::BattlefieldMoveReq move;
        move.set_dir(Config::dirClientToServer(x / way, y / way));
        guest.field->say(move);
        if (gate && way < 100) {
            msg::BattlefieldTransferReq pass;
            pass.set_id(gate);
            guest.field->say(pass);
        }
    };
    std::optional<msg::BattlefieldFightOp> end;
    for (int tries = 0; tries < 600 && !end; tries++) {
        guest.field->heard.clear();
        guest.field->say(strike);
        chase();
        guest.passes(.3);
        for (auto& packet : guest.field->heard)
            if (auto frame = dynamic_cast<msg::BattlefieldFrameNotify*>(packet.body.get()))
                for (auto& op : frame->ops())
                    if (op.has_fight_op() && op.fight_op().status() == Config::option_type_battle_complete &&
                        op.fight_op().attacker() == self->number() && op.fight_op().defender() == foe->number())
                        end = op.fight_op();
    }
    ASSERT_TRUE(end);
    player.waits(.3);
    EXPECT_TRUE(player.sees("戰鬥結束")) << player.reads();

    // Both can see it, and the player comes back to the field.
    msg::FightReporterReq report;
    report.add_reporter_ids(end->fight_result().reporter_id());
    EXPECT_EQ(guest.ask<msg::FightReporterRes>(report).results(0).result(), end->fight_result().result());
    player.taps("戰況").waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; });
    player.waitsFor([&] { return player.sees("繼續"); }, 200).waits(3).taps("繼續");
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(2);
    EXPECT_TRUE(roleOf(self->number()));
}

/// A server that begins anew has forgotten who was looking.
TEST(Battlefield, ARestartEndsNoSearch)
{
    Player player(captain());
    Door::open(FUNCTION_BATTLEFIELD);
    player.waits(1).taps("開始配對").restartsServer(2);
    player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }, 40);
    EXPECT_FALSE(player.sees("開始配對"));
}

/// Whichever way it ends, he is told and stands where he came from.
TEST(Battlefield, EveryWayOutLeadsBack)
{
    struct
    {
        const char* way;
        std::function<void(Player&)> happens;
        const char* told;
    } const WAYS[] = {
        {"left", [](Player& player) { player.goesBack(); }, "離開戰場了"},
        {"line lost",
         [](Player& player) {
             app.sockets->disconnect(SOCKET_LEGEND_OF_EMPIRE);
             player.waits(.1);
         },
         "離開戰場了"},
        {"over", [](Player& player) { player.waitsFor([&] { return player.sees("戰場結束"); }, 130); }, "戰場結束"},
        {"server gone",
         [](Player& player) {
             player.server.reset();
             player.waits(.2);
         },
         "離開戰場了"},
    };
    Player player(captain());
    player.server->battlefields->lasts = 120;
    for (auto& [way, happens, told] : WAYS) {
        SCOPED_TRACE(way);
        player.opens(CHALLENGE_SELECT_VIEW).taps("戰場").waits(1);
        if (app.scene->getTopViewName() == LEGEND_VIEW.name)
            player.taps("開始配對");
        player.waitsFor([] { return app.scene->getTopViewName() == LEGEND_OF_EMPIRE_VIEW.name; }).waits(3);
        EXPECT_TRUE(player.sees("ping:")) << player.reads();
        happens(player);
        EXPECT_TRUE(player.sees(told)) << player.reads();
        player.waits(1);
        EXPECT_EQ(app.scene->getTopViewName(), CHALLENGE_SELECT_VIEW.name);
        EXPECT_FALSE(app.sockets->isConnected(SOCKET_LEGEND_OF_EMPIRE));
        app.scene->popView();
        player.waits(1);
    }
}

/// A key to a field that has ended, or to a server that is no more.
TEST(Battlefield, AnOldKeyLeadsBack)
{
    Player player(captain());
    Guest guest(player);
    auto place = guest.matches();
    place.set_key("old");
    player.opens(LEGEND_OF_EMPIRE_VIEW, place).waitsFor([&] { return player.sees("已經結束"); }).waits(1);
    EXPECT_NE(app.scene->getTopViewName(), LEGEND_OF_EMPIRE_VIEW.name);
    for (const char* address : {"127.0.0.1:1", "nowhere"}) {
        place.set_addr(address);
        player.opens(LEGEND_OF_EMPIRE_VIEW, place).waitsFor([&] { return player.sees("一直連不上"); }, 10).waits(1);
        EXPECT_NE(app.scene->getTopViewName(), LEGEND_OF_EMPIRE_VIEW.name);
    }
}

TEST(Battlefield, ResidentsMarchMeetAndWin)
{
    Player player(captain());
    Guest guest(player);
    ASSERT_EQ(guest.enters(guest.matches()), 0);
    EXPECT_GE(guest.room.team_a_size() + guest.room.team_b_size(), 18);
    std::map<int64_t, int> kinds;
    std::set<int64_t> marching;
    int won = 0;
    int64_t points = 0;
    guest.passes(60);
    for (auto& packet : guest.field->heard)
        if (auto frame = dynamic_cast<msg::BattlefieldFrameNotify*>(packet.body.get())) {
            points = frame->points_a() + frame->points_b();
            for (auto& op : frame->ops()) {
                kinds[op.catalog()]++;
                if (op.has_move_op() && op.move_op().dir())
                    marching.insert(op.move_op().number());
                won += op.fight_op().fight_result().result() == FIGHT_WIN;
            }
        }
    EXPECT_GE(points, 10 * won);
    EXPECT_GE(marching.size(), 20u);
    EXPECT_GE(won, 2);
    for (int64_t kind = Config::option_type_transmit; kind <= Config::option_type_buff; kind++)
        EXPECT_GT(kinds[kind], 0) << kind;
}
