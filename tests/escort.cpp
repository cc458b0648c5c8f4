#include "app/manager/screens/escort.h"
#include "app/manager/constants/items.h"
#include "duel.h"
#include "field.h"
#include "message/escort.pb.h"
#include "save/escort.pb.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t BADGE = 450;

auto& road(Player& player)
{
    return player.role().state.change<msg::TransportEnterRes>();
}

}

TEST(Escort, AJourneyPaysTheSameWhetherOneStaysOrNot)
{
    for (bool stays : {true, false}) {
        SCOPED_TRACE(stays);
        Player player({.level = 40});
        player.opens(TRANSPORT_VIEW, false).waits(3).taps("護送").waits(1).taps("出發").waits(2);
        ASSERT_GT(road(player).arrive_time(), 0) << player.reads();
        int64_t expected[] = {0, 1, 2, 4, 8}, quality = road(player).my_quality();
        int64_t before = player.owns(BADGE);
        // Nobody waylays him this time.
        player.role().state.change<save::Escort>().set_robbed(2);
        int64_t lost = expected[quality] * 2 * 15 / 100;
        if (!stays)
            player.goesBack().waits(1);
        player.waits(2000);
        EXPECT_EQ(player.owns(BADGE) - before, std::max<int64_t>(1, expected[quality] - lost));
        EXPECT_EQ(road(player).arrive_time(), 0);
        EXPECT_EQ(road(player).rest_gold_times(), 2);
    }
}

TEST(Escort, ABusyHourPaysDoubleAndTheNextLoadLeavesAtOnce)
{
    Player player({.level = 40});
    atNoon(player).opens(TRANSPORT_VIEW, false).waits(3).taps("護送").waits(1).taps("出發").waits(2);
    int64_t expected[] = {0, 2, 4, 8, 16};
    EXPECT_EQ(road(player).my_number(), expected[road(player).my_quality()]) << player.reads();
    int64_t before = player.owns(BADGE);
    player.waits(static_cast<double>(road(player).arrive_time() - player.server->now()) + 1);
    EXPECT_GT(player.owns(BADGE), before);
    player.waits(9); // the news is gone
    player.taps("護送").waits(1).taps("出發").waits(2);
    EXPECT_GT(road(player).arrive_time(), player.server->now()) << player.reads();
    EXPECT_EQ(road(player).rest_gold_times(), 1);

    // The second may pay to have it there now.
    player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 1000); });
    player.waits(1).taps("護送").waits(1).taps("送達").waits(2);
    EXPECT_EQ(road(player).arrive_time(), 0) << player.reads();
    EXPECT_TRUE(player.sees("平安送達，收到")) << player.reads();
}

TEST(Escort, ARobberyIsShownAndCountsOnce)
{
    Player player({.level = 60});
    player.opens(TRANSPORT_VIEW, false).waits(3);
    ASSERT_EQ(road(player).rob_goods_size(), 6);
    auto name = road(player).rob_goods(5).name();
    player.tapsPicture("ui/func_pvp").waits(1);
    if (!player.sees("攔路\n"))
        player.taps(name).waits(1);
    player.taps("攔路").waits(3);
    EXPECT_EQ(road(player).rest_rob_times(), 2) << player.reads();
    EXPECT_EQ(player.role().state.get<save::Escort>().log().log_atk_size(), 1);
    EXPECT_EQ(app.scene->getTopViewName(), "BattleView");

    // Seen again, it leads back to the list that it was chosen from.
    auto leaves = [&] { player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(4); };
    leaves();
    player.taps("戰報").waits(2).tapsPicture("ui/func_replay").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), "BattleView") << player.reads();
    leaves();
    EXPECT_EQ(app.scene->getTopViewName(), TRANSPORT_VIEW.name);
    EXPECT_TRUE(player.sees("剛剛") || player.sees("前")) << player.reads();
}

/// As the owner loses his: of what is really there.
TEST(Escort, InABusyHourARobberSharesTheDoubleLoad)
{
    Player player({.level = 60});
    teamOf(player, OURS);
    player.changes([](server::Player& role) {
        for (int64_t hero : OURS)
            role.changeHero(hero)->set_level(100), role.changeHero(hero)->set_grade(10);
    });
    atNoon(player).opens(TRANSPORT_VIEW, false).waits(3);
    constexpr int64_t USUAL[] = {0, 1, 2, 4, 8};
    for (auto& carrier : road(player).rob_goods())
        EXPECT_EQ(carrier.num(), 2 * USUAL[carrier.quality()]);
    player.changes([](server::Player& role) {
        for (auto& carrier : *role.state.change<msg::TransportEnterRes>().mutable_rob_goods())
            carrier.set_quality(4), carrier.set_num(16);
    });
    int64_t before = player.owns(BADGE);
    auto name = road(player).rob_goods(5).name();
    player.tapsPicture("ui/func_pvp").waits(1);
    if (!player.sees("攔路\n"))
        player.taps(name).waits(1);
    player.taps("攔路").waits(3);
    EXPECT_EQ(player.owns(BADGE) - before, 2) << player.reads();
}

TEST(Escort, LoadsAreDrawnFreeOnceThenPaid)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 15}}, .level = 40});
    player.opens(TRANSPORT_VIEW, false).waits(3).taps("護送").waits(1).taps("換貨").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 15);
    player.taps("換貨").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 5);
    EXPECT_EQ(road(player).refresh_times_gold(), -1);
}
