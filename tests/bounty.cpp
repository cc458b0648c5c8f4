/*
 * Tests the bounty board: points for wins, the cost of refreshes, the random numbers and the
 * cancelling of fights, and prizes that are paid once and reset weekly. The tests tap on the
 * screen or send requests straight through the game socket, wait for the server, and then check
 * the records in the server's role. Where playing up to a state would take long, they write it
 * into those records. The waits are needed because client and server exchange messages with a
 * delay.
 */
#include "app/manager/screens/bounty.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "message/bounty.pb.h"
#include "player.h"
#include "server/days.h"
#include <gtest/gtest.h>

namespace {

// Returns a reference to the server's own record, so the tests see its current values and can also
// write to it.
auto& board(Player& player)
{
    return player.role().state.change<msg::BountyEnterRes>();
}

}

TEST(Bounty, PaysTheTargetsPointsForAWin)
{
    Player player({.level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    ASSERT_EQ(board(player).enemy_size(), 3) << player.reads();
    EXPECT_EQ(board(player).stats().rest_num(), 5);
    EXPECT_FALSE(player.sees("連續換榜"));
    // The view stays open, so the button must appear by itself when the level changes.
    player.changes([](server::Player& role) { role.changeInfo().set_vip(6); }).waits(1);
    EXPECT_TRUE(player.sees("連續換榜")) << "for higher VIP levels";
    player.taps("挑戰").waits(3);
    // The count of remaining fights falls from 5 to 4 when the fight has been settled. The test
    // waits for that with a limit, as a fight has no fixed length.
    player.waitsFor([&] { return board(player).stats().rest_num() == 4; }, 300);
    // The quality is the index: a target of quality 3 is worth 6 points. If no target is marked as
    // beaten, 0 points are expected, so the test doesn't depend on the outcome.
    int64_t score[] = {0, 1, 3, 6, 12}, expected = 0; // for a win, by the target's quality
    for (auto& enemy : board(player).enemy())
        if (enemy.fighted() == 1)
            expected += score[enemy.quality()];
    EXPECT_EQ(board(player).stats().points(), expected);
}

TEST(Bounty, ChargesRefreshesAfterTheFreeOnes)
{
    // Three refreshes are free and the fourth costs 10, which leaves 15. That would pay for a
    // fifth, so its refusal below can't come from a lack of diamonds.
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 25}}, .level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    for (auto& enemy : *board(player).mutable_enemy())
        enemy.set_quality(1); // low quality, so that the refresh needs no confirmation
    for (int i = 0; i < 3; i++) {
        player.taps("換一批").waits(1);
        // A refresh may bring targets of higher quality, and then the next one asks for
        // confirmation.
        if (player.sees("確定嗎"))
            player.taps("確定").waits(1);
    }
    EXPECT_EQ(board(player).stats().refresh_cnt(), 3);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 25);
    player.taps("換一批").waits(1);
    if (player.sees("確定嗎"))
        player.taps("確定").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 15);
    // Without fights left, a refresh must be refused, so the count stays at 4.
    player.changes(
        [](server::Player& role) { role.state.change<msg::BountyEnterRes>().mutable_stats()->set_rest_num(0); });
    player.waits(1).taps("換一批").waits(1);
    EXPECT_EQ(board(player).stats().refresh_cnt(), 4);
}

/// The new board may bring a top target, which further refreshes would remove without a warning.
TEST(Bounty, OffersNoRefreshesBeforeTheBoardHasCome)
{
    Player player({.level = 60, .prepare = [](server::Player& role) { role.changeInfo().set_vip(6); }});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    // Holds the answer back long enough for the second tap to come while the new board is still on
    // its way. After the longer wait below it has arrived, and the same tap must work.
    player.server->delay(3);
    player.taps("換一批").waits(.5).taps("連續換榜").waits(1);
    EXPECT_FALSE(player.sees("最多花費")) << player.reads();
    player.waits(5).taps("連續換榜").waits(1);
    EXPECT_TRUE(player.sees("最多花費")) << player.reads();
}

/// With new random numbers, a player could leave a losing fight and start it again until he is lucky.
TEST(Bounty, KeepsTheRandomNumbersOfARestartedFight)
{
    Player player({.level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    // Starts the fight and returns the numbers drawn for it. They are copied, because the next
    // start writes to the same record.
    auto randomNumbers = [&] {
        app.sockets->send(SOCKET_GAME, msg::BountyFightEnterReq(), {});
        player.waits(.5);
        auto drawn = player.role().state.get<msg::BountyFightEnterRes>().fight_arg().options(0).urandom();
        return std::vector<int64_t>(drawn.begin(), drawn.end());
    };
    auto first = randomNumbers();
    EXPECT_EQ(randomNumbers(), first);
    // A refresh cancels the fight, but must not lead to new numbers either.
    app.sockets->send(SOCKET_GAME, msg::BountyRefreshReq(), {});
    EXPECT_EQ(randomNumbers(), first);
    // Only a finished fight allows new numbers. Calling mutable_result() is enough to make the
    // empty result present in the message.
    msg::BountyFightFinishReq end;
    end.mutable_result();
    app.sockets->send(SOCKET_GAME, end, {});
    player.waits(.5);
    app.sockets->send(SOCKET_GAME, msg::BountyRefreshReq(), {});
    EXPECT_NE(randomNumbers(), first);
}

/// If the fight went on, a player could start against a weak target and be paid for a strong one.
TEST(Bounty, CancelsTheFightWhenTheBoardIsRefreshed)
{
    Player player({.level = 60});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    // The reference stays on the server's record, so the checks below see the fight appear and
    // vanish in it.
    auto& current = player.role().state.change<msg::BountyFightEnterRes>();
    app.sockets->send(SOCKET_GAME, msg::BountyFightEnterReq(), {});
    player.waits(.5);
    // Without this check, the last one would also pass if the fight had never started.
    EXPECT_TRUE(current.has_fight_arg());
    app.sockets->send(SOCKET_GAME, msg::BountyRefreshReq(), {});
    player.waits(.5);
    EXPECT_FALSE(current.has_fight_arg());
}

TEST(Bounty, PaysEachPrizeForTopTargetsOnce)
{
    // Starts without diamonds, so that whatever the player owns later comes from the prizes.
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 60});
    player.changes([](server::Player& role) {
        auto& own = *role.state.change<msg::BountyEnterRes>().mutable_stats();
        own.set_ss_num(3);
        // With no fights left, the red dot depends on the prizes that haven't been taken yet.
        own.set_rest_num(0);
    });
    auto hasRedDot = [] { return app.roleModel->getRedPointState(FUNCTION_BOUNTY) > 0; };
    EXPECT_TRUE(hasRedDot());
    player.opens(BOUNTY_VIEW, {}).waits(2).taps("積分獎勵").waits(1);
    EXPECT_TRUE(player.sees("頂級目標3個")) << player.reads();
    // Takes a single prize first. The button for all must then pay the rest without paying this
    // one again.
    player.tapsPicture("ui/btn_small").waits(1).taps("點一下").waits(1);
    int64_t one = player.owns(ITEM_DIAMOND_ENTRY);
    EXPECT_GT(one, 0);
    player.taps("全部領取").waits(1).taps("點一下").waits(1);
    int64_t both = player.owns(ITEM_DIAMOND_ENTRY);
    EXPECT_GT(both, one);
    EXPECT_FALSE(hasRedDot());
    // Opens the screen anew, so that the last claim doesn't rely on what the old view remembered.
    player.goesBack().goesBack().waits(1).opens(BOUNTY_VIEW, {}).waits(2).taps("積分獎勵").waits(1);
    player.taps("全部領取").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), both);
}

TEST(Bounty, PaysEachBoxOnceAndResetsWeekly)
{
    // A fixed weekday makes the resets predictable: one day later is Tuesday in the same week, and
    // six more days lead to the following Monday.
    Player player({.level = 60, .prepare = [](server::Player& role) { // next Monday at noon
                       role.server.setTime(server::mondayOf(role.server.now()) + 7 * vz::DAY + vz::DAY / 2);
                   }});
    player.opens(BOUNTY_VIEW, {}).waits(2);
    player.changes(
        [](server::Player& role) { role.state.change<msg::BountyEnterRes>().mutable_stats()->set_points(120); });
    player.waits(1).taps("積分獎勵").waits(1);
    // The player may own tokens already, so only the difference counts.
    int64_t before = player.owns(ITEM_GUILD_TOKEN);
    player.taps("全部領取").waits(2);
    int64_t paid = player.owns(ITEM_GUILD_TOKEN) - before;
    EXPECT_GT(paid, 0);
    EXPECT_EQ(board(player).stats().points_reward_stats(), 3);
    player.waits(1).taps("點一下").waits(1).taps("全部領取").waits(2);
    EXPECT_EQ(player.owns(ITEM_GUILD_TOKEN) - before, paid);
    // Uses up the fights, so that their return to 5 on the next day can be seen.
    player.changes(
        [](server::Player& role) { role.state.change<msg::BountyEnterRes>().mutable_stats()->set_rest_num(0); });
    // A new day brings back the fights but must keep the points of the week.
    player.server->setTime(player.server->now() + vz::DAY);
    player.waits(5);
    EXPECT_EQ(board(player).stats().points(), 120);
    EXPECT_EQ(board(player).stats().rest_num(), 5);
    // The new week clears the points and also the record of the boxes taken, so that they can be
    // earned again.
    player.server->setTime(player.server->now() + 6 * vz::DAY);
    player.waits(5);
    EXPECT_EQ(board(player).stats().points(), 0);
    EXPECT_EQ(board(player).stats().points_reward_stats(), 0);
}
