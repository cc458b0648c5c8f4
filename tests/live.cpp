#include "app/manager/events/fight.h"
#include "app/manager/events/ladder.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/ladder.h"
#include "app/models/RoleModel.h"
#include "app/models/develop/DevtoolsModel.h"
#include "app/rules/livefight.h"
#include "app/views/battle/BattleView.h"
#include "battle_view.h"
#include "message/ladder.pb.h"
#include "other_player.h"
#include "save/save.pb.h"
#include "server/FightServer.h"
#include "server/fights.h"
#include "team_fight.h"
#include "vz/Clock.h"
#include <gmock/gmock.h>

namespace {

Player::Options playerOptions()
{
    return {.level = 60,
            .prepare =
                [](server::Player& role) {
                    auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
                    for (int i = 0; i < 3; i++) {
                        auto& hero =
                            role.hero(OUR_HEROES[i]) ? *role.changeHero(OUR_HEROES[i]) : role.addHero(OUR_HEROES[i]);
                        hero.set_level(60);
                        hero.set_grade(4);
                        units.Set(i, OUR_HEROES[i]);
                    }
                },
            .world = {.isDevelopment = true, .seed = 7}}; // on a development server the ladder is always open
}

constexpr int64_t LADDER_EVENING = 1782331500; // in June 2026, when the ladder is open for everybody

}

TEST(LiveFights, GiveTheSameResultOnClientAndServer)
{
    struct Control
    {
        const char* name;
        std::function<void(Player&)> control;
    };
    for (auto& each :
         std::vector<Control>{{"automatic", [](Player& player) { player.tapsPicture("fight_btn_text_manual.png"); }},
                              {"by hand",
                               [](Player& player) {
                                   for (int i = 0; i < 30; i++) {
                                       player.waits(1);
                                       for (auto head : battleView()->controls().heads())
                                           head->use(battle::BattleHeroIcon::Skill);
                                   }
                               }},
                              {"switching between both",
                               [](Player& player) { // both commands reach the server at the same time
                                   player.waits(2);
                                   battleView()->changeAuto();
                                   battleView()->changeAuto();
                               }},
                              {"the surrender dialog is open at the end",
                               [](Player& player) {
                                   player.tapsPicture("fight_btn_text_manual.png");
                                   player.tapsPicture("fight_btn_text_surrender.png");
                               }},
                              {"surrender", [](Player& player) {
                                   player.waits(5).tapsPicture("fight_btn_text_surrender.png").taps("取消").waits(1);
                                   EXPECT_TRUE(battleView()->isFighting());
                                   player.tapsPicture("fight_btn_text_surrender.png").taps("確定");
                               }}}) {
        SCOPED_TRACE(each.name);
        Player player(playerOptions());
        DevtoolsModel tools;
        EndListener ending;
        tools.realtimeMatching();
        player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }, 10);
        player.waitsFor([] { return battleView()->isFighting() && battleView()->model().battle()->ticks > 5; }, 30);
        each.control(player);
        player.waitsFor([&] { return ending.end.has_value(); }, 200);
        auto& expected = ending.end->fightResults.back();
        auto& client = battleView()->model().results().back();
        EXPECT_EQ(expected.result(), client.result());
        EXPECT_EQ(expected.tick(), client.tick());
        EXPECT_EQ(expected.attacker_deltas_size(), client.attacker_deltas_size());
        EXPECT_THAT(player.logged(), testing::Not(testing::HasSubstr("saw another end")));
        player.waits(1).taps("確定").waits(1);
        EXPECT_EQ(app.scene->getTopViewName(), LADDER_PVP_VIEW.name);

        // The replay must end the same.
        std::string report = expected.reporter_id();
        int64_t ticks = expected.tick();
        ending.end.reset();
        app.roleModel->reportFight({report}, ARENA_STAGE_ENTRY, {.isShare = true});
        player.waitsFor([&] { return ending.end.has_value(); }, 200);
        EXPECT_EQ(battleView()->model().results().back().tick(), ticks);
    }
}

TEST(LiveFights, ApplyTheAutomaticModeFromTheCountdown)
{
    Player player(playerOptions());
    DevtoolsModel tools;
    tools.realtimeMatching();
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name && battleView()->isFighting(); }, 30);
    auto& battle = *battleView()->model().battle();
    ASSERT_EQ(battle.ticks, 0);
    player.tapsPicture("fight_btn_text_manual.png");
    player.waitsFor([&] { return battle.ticks > 30; }, 30);
    EXPECT_TRUE(battle.team(logic::SIDE_ATTACKER).is_auto);
}

TEST(LiveFights, IgnoreOpponentsWhoHaveDisconnected)
{
    Player player(playerOptions());
    {
        OtherPlayer gone(*player.server, "小華", 60);
        gone.ask<msg::RealtimeMatchingRes>(msg::RealtimeMatchingReq());
    }
    player.waits(.1);
    DevtoolsModel tools;
    tools.realtimeMatching();
    player.waits(2);
    EXPECT_NE(app.scene->getTopViewName(), BATTLE_VIEW.name);
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }, 10); // against a bot
}

enum class Leaving { Disconnects, NeverComes, StartsAnotherFight, Surrenders };
static void testTwoPlayers(Leaving leaving)
{
    bool bothCome = leaving != Leaving::NeverComes;
    Player player(playerOptions());
    auto& role = player.role();
    auto fight = [&](const Heroes& own, const Heroes& foes) {
        msg::FightArg arg = server::fightAgainst(role, FIGHT_TYPE_RT, LINEUP_TYPE_MAIN, {});
        *arg.mutable_attackers(0) = setTeam(player, own);
        *arg.add_defenders() = setTeam(player, foes);
        arg.mutable_options(0)->set_fight_env(logic::FIGHT_ENV_RT);
        return arg;
    };
    auto first = fight(OUR_HEROES, ENEMY_HEROES), second = fight(ENEMY_HEROES, OUR_HEROES);
    for (auto arg : {&first, &second}) { // the engine tells the players apart by this number
        arg->mutable_attackers(0)->mutable_team_info()->set_refer(arg == &first ? 1 : 2);
        arg->mutable_defenders(0)->mutable_team_info()->set_refer(arg == &first ? 2 : 1);
    }
    *second.mutable_options(0) = first.options(0);

    server::ConnectionAcceptor acceptor({});
    server::FightServer fights(acceptor, "127.0.0.1");
    std::map<int64_t, msg::FightResult> results;
    auto keep = [&](int64_t id) { return [&results, id](const msg::FightResult& result) { results[id] = result; }; };
    auto ticket = fights.open({{1, 1, first, keep(1)}, {2, 1, second, keep(2)}});
    ASSERT_TRUE(ticket);
    std::string address = fights.address();
    std::vector<std::unique_ptr<vz::TcpConnection>> clients;
    int operations = 0;
    auto step = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += .05) {
            vz::Clock::get().step(.05);
            for (auto& client : clients)
                client->step();
            waitForDelivery();
            fights.step();
            waitForDelivery();
            for (auto& client : clients)
                while (auto packet = client->receive())
                    operations += packet->front() == live::OPERATIONS;
        }
    };
    auto enter = [&](uint32_t id, const std::string& password) {
        clients.push_back(std::make_unique<vz::TcpConnection>("127.0.0.1", address.substr(address.find(':') + 1)));
        step(.2);
        clients.back()->send(vz::ByteWriter()
                                 .write<uint8_t>(live::LOGIN)
                                 .write<uint32_t>(static_cast<uint32_t>(ticket->id))
                                 .write<uint32_t>(id)
                                 .write<uint32_t>(1)
                                 .write(password)
                                 .bytes);
        step(.2);
    };
    enter(2, ticket->passwords[1]);
    if (bothCome) {
        enter(1, ticket->passwords[0]);
        enter(1, ticket->passwords[1]); // the opponent's password must not disconnect this player
        clients.pop_back();
    }
    // Packets with an unknown team are ignored. The fight begins when both players are ready.
    for (uint8_t team : {uint8_t{9}, uint8_t{1}, uint8_t{2}})
        for (auto& client : clients)
            client->send(vz::ByteWriter().write<uint8_t>(live::PREPARED).write<uint8_t>(team).bytes);
    if (bothCome) {
        step(10);
        EXPECT_GT(operations, 100);
        EXPECT_TRUE(results.empty());
        auto send = [&](size_t client, uint8_t flag) {
            clients[client]->send(
                vz::ByteWriter().write<uint8_t>(live::OPERATION).write<uint8_t>(flag).write("\x63\x01").bytes);
        };
        for (int i = 0; i < 300; i++) // must not hold up the other player's commands
            send(0, logic::OP_FLAG_SPELL);
        step(1);
        send(1, logic::OP_FLAG_SPELL);
        step(1);
        if (leaving == Leaving::StartsAnotherFight) {
            fights.open({{1, 1, first, [](auto&) {}}});
        } else if (leaving == Leaving::Surrenders) { // after many taps while the line stalled
            for (int i = 0; i < 15; i++)
                send(1, logic::OP_FLAG_SPELL);
            send(1, logic::OP_FLAG_SURRENDER);
        } else {
            clients.pop_back();
        }
    } else {
        step(59);
        EXPECT_EQ(operations, 0);
    }
    step(12);
    ASSERT_EQ(results.size(), 2u);
    EXPECT_EQ(results[1].result(), FIGHT_FAIL);
    EXPECT_EQ(results[2].result(), FIGHT_WIN);
    EXPECT_EQ(results[1].tick(), results[2].tick());
    if (bothCome) {
        auto& commands = results[1].commands();
        EXPECT_LT(std::ranges::find(commands, 1, &msg::Op::mode) - commands.begin(), 60);
    }
}
TEST(LiveFights, AreLostByDisconnecting)
{
    testTwoPlayers(Leaving::Disconnects);
}
TEST(LiveFights, AreLostByNotConnecting)
{
    testTwoPlayers(Leaving::NeverComes);
}
TEST(LiveFights, AreLostByStartingAnother)
{
    testTwoPlayers(Leaving::StartsAnotherFight);
}
TEST(LiveFights, AreLostBySurrendering)
{
    testTwoPlayers(Leaving::Surrenders);
}

/// The connection breaks while the player waits, or when the opponent's name is on its way.
TEST(LiveFights, AreFoundAfterALostConnection)
{
    for (auto [delay, seconds] : {std::pair(0., 1.), {2., 4.}}) {
        SCOPED_TRACE(delay);
        auto options = playerOptions();
        options.time = LADDER_EVENING;
        Player player(options);
        player.opens(LADDER_PVP_VIEW).waits(1);
        player.server->delay(delay);
        player.taps("開始配對").waits(seconds);
        player.server->cut();
        player.server->delay(0);
        player.waitsFor([] { return battleView() && battleView()->isFighting(); }, 40);
        EXPECT_EQ(player.role().state.get<save::Ladder>().fights(), 0); // hasn't lost another one
    }
}

/// Leaving the ladder right after the tap ends the search. Once an opponent is found it is too late to cancel, and
/// leaving would lose the fight.
TEST(LiveFights, AreOnlyLostByPlayersWhoKnowOfThem)
{
    auto options = playerOptions();
    options.time = LADDER_EVENING;
    Player player(options);
    player.opens(LADDER_PVP_VIEW).waits(1);
    player.server->delay(1.5);
    player.taps("開始配對").waits(.2);
    app.scene->popView();
    player.waits(80);
    EXPECT_EQ(player.role().state.get<save::Ladder>().fights(), 0);

    player.server->delay(1);
    player.opens(LADDER_PVP_VIEW).waits(2).taps("開始配對").waits(2.7).taps("取消配對").waits(1.5);
    ASSERT_EQ(app.scene->getTopViewName(), LADDER_PVP_VIEW.name);
    EXPECT_FALSE(player.sees("開始配對")) << player.reads();
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }, 5);
}

/// If staying away cost nothing, players could choose their opponents. Whoever searches again while the opponent waits
/// meets the same one. The player is notified of the defeat, unless he is in the next fight by then.
TEST(LiveFights, AreLostByStayingAway)
{
    Player player(playerOptions());
    OtherPlayer absent(*player.server, "小華", 60);
    auto queueForMatch = [&] {
        absent.ask<msg::RealtimeMatchingRes>(msg::RealtimeMatchingReq());
        player.waits(5);
        auto match = absent.take<msg::RealtimeMatchingNotify>();
        EXPECT_TRUE(match->success());
        return match->id();
    };
    auto& ladder = absent.self->state.change<save::Ladder>();
    ladder.set_is_idle(true);
    queueForMatch();
    player.waits(70);
    EXPECT_EQ(ladder.fights(), 1);
    EXPECT_FALSE(ladder.is_idle()) << "the season's prize is lost";
    EXPECT_EQ(ladder.wins(), 0);
    EXPECT_EQ(absent.take<msg::RealtimeFinishNotify>()->result().result(), FIGHT_FAIL);
    auto fight = queueForMatch();
    player.waits(40);
    EXPECT_EQ(queueForMatch(), fight);
    player.waits(15);
    EXPECT_NE(queueForMatch(), fight);
    player.waits(30);
    EXPECT_EQ(ladder.fights(), 2);
    absent.send(msg::RealtimeFinishQueryReq());
    absent.step();
    EXPECT_FALSE(std::ranges::any_of(
        absent.received, [](auto& packet) { return dynamic_cast<msg::RealtimeFinishNotify*>(packet.body.get()); }));
}

/// The last heroes of both sides can fall at the same moment.
TEST(LiveFights, HaveOneWinnerWhenNobodyIsLeft)
{
    Player player(playerOptions());
    OtherPlayer one(*player.server, "小華", 60), other(*player.server, "小美", 60);
    for (auto who : {&one, &other})
        who->ask<msg::RealtimeMatchingRes>(msg::RealtimeMatchingReq());
    player.waits(5);
    logic::BattleEnvironment silent{battleResources()};
    logic::Engine engine{silent};
    int winners = 0;
    for (auto who : {&one, &other}) { // each computes the fight with himself as the attacker
        auto fight = who->take<msg::RealtimeMatchingNotify>()->arg();
        std::string error;
        auto battle = createBattle(engine, fight.attackers(0), fight.defenders(0), fight.options(0), error);
        ASSERT_TRUE(battle) << error;
        for (int side : {logic::SIDE_ATTACKER, logic::SIDE_DEFENDER})
            battle->team(side).live_unit_count = 0;
        engine.run(*battle);
        winners += battle->result.result == FIGHT_WIN;
    }
    EXPECT_EQ(winners, 1);
}

/// When the winner shares the fight, everybody sees these points.
TEST(LiveFights, TellWhatTheOpponentReallyLoses)
{
    Player player(playerOptions());
    OtherPlayer absent(*player.server, "小華", 60);
    absent.ask<msg::RealtimeMatchingRes>(msg::RealtimeMatchingReq());
    DevtoolsModel tools;
    EndListener ending;
    tools.realtimeMatching();
    player.waitsFor([&] { return ending.end.has_value(); }, 100);
    auto told = dynamic_cast<const msg::RealtimeFinishNotify*>(ending.end->serverResult.get());
    ASSERT_TRUE(told);
    EXPECT_EQ(told->points(0).point_change(), 25);
    EXPECT_EQ(told->points(1).point_change(), 0) << "the opponent had no points";
}

TEST(LiveFights, AreMostlyWonBeforeTimeRunsOut)
{
    Player player({.level = 70, .world = {.isDevelopment = true, .seed = 7}}); // the best bot has that level, too
    OtherPlayer seeker(*player.server, "小華", 70);
    seeker.ask<msg::RealtimeMatchingRes>(msg::RealtimeMatchingReq());
    player.waits(5);
    auto live = seeker.take<msg::RealtimeMatchingNotify>()->arg().options(0);
    int fights = 0, unfinished = 0;
    for (auto& bot : player.server->bots.all()) {
        if (bot->level() < 55)
            continue;
        auto rival = player.server->bots.bestMatches(*bot, 1)[0];
        auto fight = server::fightBetween(*bot, FIGHT_TYPE_RT, LINEUP_TYPE_MAIN, *rival, LINEUP_TYPE_MAIN);
        fight.mutable_options(0)->set_max_tick(live.max_tick());
        auto result = server::computeFight(fight)[0];
        auto stands = [](const msg::FightUnitStat& unit) { return unit.hp() > 0; };
        fights++;
        unfinished += std::ranges::any_of(result.attacker_stats(), stands) &&
                      std::ranges::any_of(result.defender_stats(), stands);
    }
    EXPECT_LT(unfinished, fights / 2) << "of " << fights;
}

namespace {

using namespace std::string_literals;

/// A live fight against a server whose packets the test writes. `\x41` starts the fight after so many seconds. `\x42`
/// brings the operations from one tick to another, both as two bytes.
struct ScriptedFight
{
    ScriptedFight()
    {
        auto param = testFight(player);
        param->fight_arg.set_fight_type(FIGHT_TYPE_RT);
        param->fight_arg.mutable_options(0)->set_fight_env(logic::FIGHT_ENV_RT);
        param->real_time = std::make_shared<FightParam::RealTime>(
            FightParam::RealTime{.id = 1, .addr = "127.0.0.1:" + std::to_string(server.port()), .passwd = "x"});
        player.opens(BATTLE_VIEW, param);
        player.waitsFor([&] { return (link = server.accept()) != nullptr; });
        send("\x01\x00"s); // signed in
        player.waitsFor([] { return battleView()->isFighting(); });
    }
    void send(const std::string& packet)
    {
        link->send(packet);
        for (int i = 0; i < 10; i++) {
            link->step();
            player.waits(.1);
        }
    }
    static int ticks() { return battleView()->model().battle()->ticks; }

    Player player{playerOptions()};
    vz::TcpServer server{0};
    std::unique_ptr<vz::TcpConnection> link;
};

}

TEST(LiveFights, IgnoreInvalidPackets)
{
    ScriptedFight fight;
    // Truncated, without ticks, with wrong ticks, a start without its seconds, empty.
    for (auto& packet :
         {"\x42\x00"s, "\x42\x00\x05\x00\x05"s, "\x42\x00\x00\x00\x02\x01\x01"s, "\x42\x00\x01\x00\x03"s, "\x41"s, ""s})
        fight.send(packet);
    EXPECT_EQ(fight.ticks(), 0);
    fight.send("\x42\x00\x00\x00\x02"s);
    EXPECT_EQ(fight.ticks(), 0);                             // waits for the operations of the next ticks
    fight.send("\x42\x00\x02\x00\x04\x09\x01\x01\x00\x01"s); // with an unknown operation
    EXPECT_EQ(fight.ticks(), 4);
    fight.send("\x41\x03"s); // starts in three seconds
    fight.send("\x42\x00\x04\x00\x06"s);
    EXPECT_EQ(fight.ticks(), 4);
    fight.player.waits(2);
    EXPECT_EQ(fight.ticks(), 6);
    fight.link->close("");
    fight.link->step();
    fight.player.waits(1);
    EXPECT_NE(app.scene->getTopViewName(), BATTLE_VIEW.name);
    fight.player.taps("確定");
}

TEST(LiveFights, EndWithTheirServer)
{
    ScriptedFight fight;
    EndListener ending;
    fight.send("\x41\x05"s); // starts in five seconds
    fight.send("\x42\x00\x00\x00\x02"s);
    fight.send("\x42\x00\x02\x00\x04"s);
    msg::RealtimeFinishNotify result;
    result.mutable_result()->set_result(FIGHT_FAIL);
    fight.player.role().send(result);
    fight.player.waits(.1);
    fight.link->close("");
    fight.link->step();
    fight.player.waitsFor([&] { return ending.end.has_value(); }); // without further ticks
    EXPECT_FALSE(ending.end->isWin());
}

/// The player reads the chat while waiting, and wants to watch a fight just when an opponent has been found.
TEST(LiveFights, BeginDespiteAReplay)
{
    auto options = playerOptions();
    options.time = LADDER_EVENING;
    Player player(options);
    auto& self = player.role();
    auto fight = server::fightBetween(self, FIGHT_TYPE_PK, LINEUP_TYPE_MAIN, self, LINEUP_TYPE_MAIN);
    auto report = server::computeWithReport(*player.server, fight)[0].reporter_id();
    player.opens(LADDER_PVP_VIEW).taps("開始配對").waits(4);
    app.role().reportFight({report}, ARENA_STAGE_ENTRY, {.isShare = true});
    player.waitsFor([] { return battleView(); });
    EXPECT_FALSE(battleView()->model().isRecorded());
}
