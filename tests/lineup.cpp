#include "app/manager/constants/fights.h"
#include "app/manager/screens.h"
#include "player.h"
#include "server/lineups.h"
#include <gmock/gmock.h>

/// Who is tapped comes to the field or leaves it; the server hears of it once the screen is left.
TEST(LineView, KeepsWhoWasPutThere)
{
    Player player({.level = 40, .prepare = [](server::Player& role) { role.addHero(3021); }});
    auto units = [&] { return server::lineupOf(player.role(), LINEUP_TYPE_MAIN).units(); };
    auto before = std::ranges::count(units(), 0);
    player.opens(LINE_VIEW).taps("柳弦").waits(.5);
    EXPECT_EQ(std::ranges::count(units(), 0), before);
    player.taps("儲存").waits(1);
    EXPECT_EQ(std::ranges::count(units(), 0), before - 1);
    EXPECT_THAT(units(), testing::Contains(3021));

    player.opens(LINE_VIEW).taps("柳弦").taps("蒼嵐").waits(.5).taps("儲存").waits(1);
    EXPECT_TRUE(player.sees("至少要有一位"));
    EXPECT_THAT(units(), testing::Contains(3021)); // nobody at all is no line-up
}
