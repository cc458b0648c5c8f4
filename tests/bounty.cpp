#include "app/manager/screens/bounty.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "message/bounty.pb.h"
#include "player.h"
#include "server/season.h"
#include <gtest/gtest.h>

namespace {

auto& board(Player& player)
{
    return player.role().state.change<msg::BountyEnterRes>();
}

}

TEST(Bounty, AWonFightPaysItsPointsOnce)
{
    Player player({.level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    ASSERT_EQ(board(player).enemy_size(), 3) << player.reads();
    EXPECT_EQ(board(player).stats().rest_num(), 5);
    player.taps("挑戰").waits(3);
    player.waitsFor([&] { return board(player).stats().rest_num() == 4; }, 300);
    int64_t score[] = {0, 1, 3, 6, 12}, won = 0;
    for (auto& enemy : board(player).enemy())
        if (enemy.fighted() == 1)
            won += score[enemy.quality()];
    EXPECT_EQ(board(player).stats().points(), won);
}

TEST(Bounty, RefreshesAreFreeThenPaidAndNeedAFightLeft)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 25}}, .level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    for (auto& enemy : *board(player).mutable_enemy())
        enemy.set_quality(1); // nothing that one is asked about
    for (int i = 0; i < 3; i++) {
        player.taps("換一批").waits(1);
        if (player.sees("確定嗎"))
            player.taps("確定").waits(1);
    }
    EXPECT_EQ(board(player).stats().refresh_cnt(), 3);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 25);
    player.taps("換一批").waits(1);
    if (player.sees("確定嗎"))
        player.taps("確定").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 15);
    player.changes(
        [](server::Player& role) { role.state.change<msg::BountyEnterRes>().mutable_stats()->set_rest_num(0); });
    player.waits(1).taps("換一批").waits(1);
    EXPECT_EQ(board(player).stats().refresh_cnt(), 4);
}

/// Else one could look how it ends and leave, until he is lucky.
TEST(Bounty, WhoBeginsAnewMeetsTheSameDice)
{
    Player player({.level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    auto dice = [&] {
        app.sockets->send(SOCKET_GAME, msg::BountyFightEnterReq(), {});
        player.waits(.5);
        auto drawn = player.role().state.get<msg::BountyFightEnterRes>().fight_arg().options(0).urandom();
        return std::vector<int64_t>(drawn.begin(), drawn.end());
    };
    auto first = dice();
    EXPECT_EQ(dice(), first);
    app.sockets->send(SOCKET_GAME, msg::BountyRefreshReq(), {});
    EXPECT_EQ(dice(), first);
    msg::BountyFightFinishReq end;
    end.mutable_result();
    app.sockets->send(SOCKET_GAME, end, {});
    player.waits(.5);
    app.sockets->send(SOCKET_GAME, msg::BountyRefreshReq(), {});
    EXPECT_NE(dice(), first);
}

/// Else one could begin against somebody weak and win somebody strong.
TEST(Bounty, ANewBoardCallsOffTheFight)
{
    Player player({.level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    auto& begun = player.role().state.change<msg::BountyFightEnterRes>();
    app.sockets->send(SOCKET_GAME, msg::BountyFightEnterReq(), {});
    player.waits(.5);
    EXPECT_TRUE(begun.has_fight_arg());
    app.sockets->send(SOCKET_GAME, msg::BountyRefreshReq(), {});
    player.waits(.5);
    EXPECT_FALSE(begun.has_fight_arg());
}

TEST(Bounty, TopTargetsBringTheirPrizesOnce)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 60});
    player.changes([](server::Player& role) {
        auto& own = *role.state.change<msg::BountyEnterRes>().mutable_stats();
        own.set_ss_num(3);
        own.set_rest_num(0);
    });
    auto calls = [] { return app.roleModel->getRedPointState(FUNCTION_BOUNTY) > 0; };
    EXPECT_TRUE(calls());
    player.opens(BOUNTY_VIEW, {}).waits(2).taps("積分獎勵").waits(1);
    EXPECT_TRUE(player.sees("頂級目標3個")) << player.reads();
    player.tapsPicture("ui/btn_small").waits(1).taps("點一下").waits(1);
    int64_t one = player.owns(ITEM_DIAMOND_ENTRY);
    EXPECT_GT(one, 0);
    player.taps("全部領取").waits(1).taps("點一下").waits(1);
    int64_t both = player.owns(ITEM_DIAMOND_ENTRY);
    EXPECT_GT(both, one);
    EXPECT_FALSE(calls());
    player.goesBack().goesBack().waits(1).opens(BOUNTY_VIEW, {}).waits(2).taps("積分獎勵").waits(1);
    player.taps("全部領取").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), both);
}

TEST(Bounty, BoxesOpenOnceAndAWeekBeginsAnew)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       role.server.setTime(server::mondayOf(role.server.now()) + 7 * vz::DAY + vz::DAY / 2);
                   }});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    player.changes(
        [](server::Player& role) { role.state.change<msg::BountyEnterRes>().mutable_stats()->set_points(120); });
    player.waits(1).taps("積分獎勵").waits(1);
    int64_t before = player.owns(ITEM_GUILD_TOKEN);
    player.taps("全部領取").waits(2);
    int64_t paid = player.owns(ITEM_GUILD_TOKEN) - before;
    EXPECT_GT(paid, 0);
    EXPECT_EQ(board(player).stats().points_reward_stats(), 3);
    player.waits(1).taps("點一下").waits(1).taps("全部領取").waits(2);
    EXPECT_EQ(player.owns(ITEM_GUILD_TOKEN) - before, paid);
    player.changes(
        [](server::Player& role) { role.state.change<msg::BountyEnterRes>().mutable_stats()->set_rest_num(0); });
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(5);
    EXPECT_EQ(board(player).stats().points(), 120);
    EXPECT_EQ(board(player).stats().rest_num(), 5);
    player.server->setTime(player.server->now() + 6 * vz::DAY);
    player.waits(5);
    EXPECT_EQ(board(player).stats().points(), 0);
    EXPECT_EQ(board(player).stats().points_reward_stats(), 0);
}
