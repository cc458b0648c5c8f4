#include "app/manager/constants/items.h"
#include "player.h"
#include <gmock/gmock.h>

/// The free draw first, then what a draw costs; who taps twice pays once, who can't pay draws nothing.
TEST(Recruit, CostsWhatItSays)
{
    constexpr vz::Screen<> RECRUIT{"RecruitView"};
    constexpr int64_t TEN = 2680;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, TEN + 100}}, .level = 30});
    player.opens(RECRUIT).taps("鑽石召喚").waits(.5).taps("召喚1次").waits(2);
    EXPECT_TRUE(player.sees("召喚結果"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), TEN + 100);
    player.taps("確定").waits(.5).taps("召喚10次").waits(.1);
    player.waits(4);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    player.taps("再10次").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    EXPECT_TRUE(player.sees("不足") || player.sees("不夠")) << player.reads();
}
