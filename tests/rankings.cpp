#include "app/manager/constants/rankings.h"
#include "app/manager/screens/rankings.h"
#include "player.h"
#include <gtest/gtest.h>

TEST(Rankings, EachTabIsAskedForOnceAndShowsItsOwnList)
{
    Player player({.level = 60});
    player.opens(RANKING_VIEW, RANKING_TOWER).waits(1);
    ASSERT_TRUE(player.sees("層數")) << player.reads();
    player.taps("戰力").waits(1);
    ASSERT_TRUE(player.sees(player.role().info().nickname()));
    auto power = player.reads();
    player.server->refuseNext(1); // would show if anything were asked again
    player.taps("無盡塔").waits(1);
    EXPECT_TRUE(player.sees("層數"));
    player.taps("戰力").waits(1);
    EXPECT_EQ(player.reads(), power);
}
