#include "app/manager/screens/escort.h"
#include "advance_time.h"
#include "app/manager/constants/items.h"
#include "message/escort.pb.h"
#include "save/escort.pb.h"
#include "screen.h"
#include "tap_twice.h"
#include "team_fight.h"
#include "vz/Stage.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t BADGE = 450;
constexpr int64_t BADGES[] = {0, 1, 2, 4, 8}; // for a load, by its quality

auto& escortOf(server::Player& role)
{
    return role.state.change<msg::TransportEnterRes>();
}
auto& escort(Player& player)
{
    return escortOf(player.role());
}

Player& openEscorts(Player& player)
{
    return player.opens(TRANSPORT_VIEW, /*showsReports=*/false).waits(3);
}

/// Sends the first load on the road.
Player& setOut(Player& player)
{
    return openEscorts(player).taps("護送").waits(1).taps("出發");
}

/// Chooses the last of the carriers who can be robbed.
void chooseCarrier(Player& player)
{
    auto name = escort(player).rob_goods(5).name();
    player.tapsPicture("ui/func_pvp").waits(1);
    if (!player.sees("攔路\n")) // the button of a chosen carrier
        player.taps(name).waits(1);
}

}

TEST(Escort, PaysTheSameWhenTheScreenIsClosed)
{
    for (bool stays : {true, false}) {
        SCOPED_TRACE(stays);
        Player player({.level = 40});
        setOut(player).waits(2);
        ASSERT_GT(escort(player).arrive_time(), 0) << player.reads();
        int64_t expected = BADGES[escort(player).my_quality()];
        int64_t before = player.owns(BADGE);
        constexpr int64_t ROBBERIES = 2; // more aren't possible; each takes 15 %
        player.role().state.change<save::Escort>().set_robbed(ROBBERIES);
        int64_t lost = expected * ROBBERIES * 15 / 100;
        if (!stays)
            player.goesBack().waits(1);
        player.waits(2000);
        EXPECT_EQ(player.owns(BADGE) - before, std::max<int64_t>(1, expected - lost));
        EXPECT_EQ(escort(player).arrive_time(), 0);
        EXPECT_EQ(escort(player).rest_gold_times(), 2);
    }
}

TEST(Escort, PaysDoubleAtBusyHours)
{
    Player player({.level = 40});
    setOut(advanceToNoon(player)).waits(2);
    EXPECT_EQ(escort(player).my_number(), 2 * BADGES[escort(player).my_quality()]) << player.reads();
    int64_t before = player.owns(BADGE);
    player.waits(static_cast<double>(escort(player).arrive_time() - player.server->now()) + 1);
    EXPECT_GT(player.owns(BADGE), before);
    player.waits(9); // until the message has disappeared
    player.taps("護送").waits(1).taps("出發").waits(2);
    EXPECT_GT(escort(player).arrive_time(), player.server->now()) << player.reads();
    EXPECT_EQ(escort(player).rest_gold_times(), 1);

    // Pays diamonds for immediate delivery.
    player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 1000); });
    player.waits(1).taps("護送").waits(1).taps("送達").waits(2);
    EXPECT_EQ(escort(player).arrive_time(), 0) << player.reads();
    EXPECT_TRUE(player.sees("平安送達，收到")) << player.reads();
}

TEST(Escort, ArrivesOnTimeAfterARestart)
{
    Player player({.level = 40});
    setOut(player).waits(2);
    player.restartsServer(2).waits(8);
    player.waits(static_cast<double>(escort(player).arrive_time() - player.server->now()) + 2);
    EXPECT_EQ(escort(player).arrive_time(), 0) << "the player can't send the next one";
}

TEST(Escort, ShowsTheExperienceOfALoadThatArrivedWithoutAConnection)
{
    Player player({.level = 40});
    setOut(player).waits(2);
    ASSERT_TRUE(player.sees("\n0/")) << player.reads();
    player.server->cut();
    player.changes([](server::Player& role) { escortOf(role).set_arrive_time(role.server.now()); });
    ASSERT_GT(escort(player).t_exp(), 0);
    player.waits(8);
    EXPECT_TRUE(player.sees(fmt::format("\n{}/", escort(player).t_exp()))) << player.reads();
}

/// The hours of double rewards begin while the player chooses the goods.
TEST(Escort, ShowsDoubleRewardsAsSoonAsTheyBegin)
{
    Player player({.level = 40});
    advanceTo(player, vz::startOfDay(player.server->now()) + 12 * vz::HOUR - 30);
    openEscorts(player).taps("護送").waits(1);
    EXPECT_FALSE(player.sees("×16")) << player.reads();
    player.waits(30);
    EXPECT_TRUE(player.sees("×16")) << player.reads();
}

/// The bonus of the moment doesn't count for a load that is already on the road. Robberies do.
TEST(Escort, ShowsWhatTheLoadOnTheRoadWillBring)
{
    Player player({.level = 40, .prepare = [](server::Player& role) { escortOf(role).set_gold_goods_quality(4); }});
    advanceTo(player, vz::startOfDay(player.server->now()) + 12 * vz::HOUR - 30);
    setOut(player).waits(30);
    player.taps("護送").waits(1);
    EXPECT_FALSE(player.sees("×16")) << player.reads();
    player.role().state.change<save::Escort>().set_robbed(2);
    player.goesBack().waits(1).goesBack().waits(1);
    openEscorts(player).taps("護送").waits(1);
    EXPECT_TRUE(player.sees("×6\n")) << player.reads();
    int64_t before = player.owns(BADGE);
    player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 1000); });
    player.taps("送達").waits(2);
    EXPECT_EQ(player.owns(BADGE) - before, 6);
}

TEST(Escort, ShowsAndReplaysARobbery)
{
    Player player({.level = 60});
    openEscorts(player);
    ASSERT_EQ(escort(player).rob_goods_size(), 6);
    chooseCarrier(player);
    player.taps("攔路").waits(3);
    EXPECT_EQ(escort(player).rest_rob_times(), 2) << player.reads();
    EXPECT_EQ(player.role().state.get<save::Escort>().log().log_atk_size(), 1);
    EXPECT_EQ(app.scene->getTopViewName(), "BattleView");

    // After a replay the list of reports is shown again.
    auto finishFight = [&] {
        player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4);
    };
    finishFight();
    player.taps("戰報").waits(2).tapsPicture("ui/func_replay").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    finishFight();
    EXPECT_EQ(app.scene->getTopViewName(), TRANSPORT_VIEW.name);
    EXPECT_TRUE(player.sees("剛剛") || player.sees("前")) << player.reads();
}

/// The robber's share is taken from the doubled amount.
TEST(Escort, DoublesTheRobbersShareAtBusyHours)
{
    Player player({.level = 60});
    setTeam(player, OUR_HEROES);
    player.changes([](server::Player& role) {
        for (int64_t hero : OUR_HEROES)
            role.changeHero(hero)->set_level(100), role.changeHero(hero)->set_grade(10);
    });
    openEscorts(advanceToNoon(player));
    for (auto& carrier : escort(player).rob_goods())
        EXPECT_EQ(carrier.num(), 2 * BADGES[carrier.quality()]);
    player.changes([](server::Player& role) {
        for (auto& carrier : *role.state.change<msg::TransportEnterRes>().mutable_rob_goods())
            carrier.set_quality(4), carrier.set_num(16);
    });
    int64_t before = player.owns(BADGE);
    chooseCarrier(player);
    player.taps("攔路").waits(3);
    EXPECT_EQ(player.owns(BADGE) - before, 2) << player.reads();
}

TEST(Escort, ChargesNewGoodsAfterTheFreeOne)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 15}}, .level = 40});
    openEscorts(player).taps("護送").waits(1).taps("換貨").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 15);
    player.taps("換貨").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 5);
    EXPECT_EQ(escort(player).refresh_times_gold(), -1);
}

/// The player asks for another robbery as soon as the first purchase is answered.
TEST(Escort, NeverChargesMoreForARobberyThanItShows)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 40});
    openEscorts(player).tapsPicture("ui/func_pvp").waits(1);
    player.server->delay(3);
    player.tapsPicture("ui/plus").waits(.5).taps("確定").waits(4).tapsPicture("ui/plus").waits(.5);
    EXPECT_TRUE(player.sees("花費40鑽石")) << player.reads();
    EXPECT_EQ(player.role().amount(ITEM_DIAMOND_ENTRY), 80);
}

/// The second tap comes while the window closes. Where it says "set out" it already offers to pay for the arrival.
TEST(Escort, SetsOutForFreeWhenThePlayerTapsTwice)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 40});
    openEscorts(player).taps("護送").waits(1);
    tapTwice(player, "出發", .4, .5);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    EXPECT_GT(escort(player).arrive_time(), 0);
}

/// The reply is late, and the player taps again just when it comes.
TEST(Escort, PaysOnceWhenThePlayerTapsAgain)
{
    struct
    {
        const char* title;
        int64_t freeDraws;
        double late; // seconds
        int64_t cost;
    } constexpr CASES[] = {{"換貨", 1, .2, 0}, {"換貨", 0, .2, 10}, {"換貨", 0, .6, 10}, {"送達", 1, .2, 200}};
    for (auto& [title, freeDraws, late, cost] : CASES) {
        SCOPED_TRACE(fmt::format("{} {}", title, late));
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 40});
        escort(player).set_refresh_times_gold(freeDraws);
        escort(player).set_gold_goods_quality(4);
        openEscorts(player).taps("護送").waits(1);
        auto at = tapTwice(player, title, late, late + .3);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000 - cost);
        vz::Stage::get().tap(at);
        player.waits(2);
        EXPECT_LT(player.owns(ITEM_DIAMOND_ENTRY), 1000 - cost) << "the next one";
    }
}

/// Where the player has paid for the arrival, the next goods can set out.
TEST(Escort, KeepsTheNextGoodsWhenThePlayerTapsAgain)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 40});
    setOut(player).waits(2).taps("護送").waits(1);
    tapTwice(player, "送達", .2, .5);
    EXPECT_LT(player.owns(ITEM_DIAMOND_ENTRY), 1000);
    EXPECT_EQ(escort(player).rest_gold_times(), 2);
}

/// Whoever chose a carrier too late learns that it has arrived.
TEST(Escort, SaysThatACarrierHasArrived)
{
    Player player({.level = 60});
    openEscorts(player);
    chooseCarrier(player);
    player.changes([](server::Player& role) {
        for (auto& carrier : *role.state.change<msg::TransportEnterRes>().mutable_rob_goods())
            carrier.set_guid("gone");
    });
    player.taps("攔路").waits(1);
    EXPECT_TRUE(player.sees("攔不到了")) << player.reads();
    EXPECT_EQ(escort(player).rest_rob_times(), 3);
}

/// The card of the player's own carrier shows what robbers have left.
TEST(Escort, ShowsWhatRobbersHaveLeft)
{
    Player player({.level = 40});
    player.changes([](server::Player& role) { escortOf(role).set_gold_goods_quality(4); });
    setOut(player).waits(2);
    player.role().state.change<save::Escort>().set_robbed(2);
    player.tapsPicture("ui/escort_dragon_4").waits(1);
    EXPECT_TRUE(player.sees("×6\n")) << player.reads();
    player.goesBack().waits(static_cast<double>(escort(player).arrive_time() - player.server->now()) + 2);
    EXPECT_EQ(player.owns(BADGE), 6);
}

/// Another device of the player buys a robbery while this one has no connection.
TEST(Escort, ShowsTheNewPriceOfARobberyBeforeItCharges)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 40});
    openEscorts(player).tapsPicture("ui/func_pvp").waits(1).tapsPicture("ui/plus").waits(.5);
    ASSERT_TRUE(player.sees("花費20鑽石")) << player.reads();
    player.server->cut();
    player.changes([](server::Player& role) { escortOf(role).set_cost_next(40); });
    player.waits(3).taps("確定").waits(1);
    EXPECT_TRUE(player.sees("花費40鑽石")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
}
