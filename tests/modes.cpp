#include "app/manager/screens/modes.h"
#include "app/manager/screens/activity.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/comeback.h"
#include "app/manager/screens/festival.h"
#include "app/rules/tournament.h"
#include "player.h"
#include "vz/Date.h"
#include <gtest/gtest.h>

TEST(Modes, TheTournamentOpensOnItsDays)
{
    constexpr int64_t NOON = 12 * 3600;
    int64_t monday = vz::startOfDay(1'700'000'000);
    while (vz::localDate(monday).week != 1)
        monday = vz::startOfDay(monday + vz::DAY + NOON);
    // Days from the opening on a Monday: the day on which it is held next.
    constexpr int NEXT[] = {2, 2, 2, 6, 6, 6, 6, 9, 9, 9, 12, 12, 12, 16};
    for (int day = 0; day < static_cast<int>(std::size(NEXT)); day++) {
        SCOPED_TRACE(day);
        int64_t opens = tournament::dayFrom(monday + NOON, monday + day * vz::DAY + NOON);
        EXPECT_EQ(opens, monday + NEXT[day] * vz::DAY);
    }
}

TEST(Modes, ACardLeadsToItsModeOrSaysWhatIsMissing)
{
    Player player({.level = 40});
    player.opens(ARENA_SELECT_VIEW).waits(1);
    EXPECT_TRUE(player.sees("團長55級開啟")) << player.reads(); // the dungeon
    EXPECT_EQ(app.frameInterval, 1 / 60.);
    player.taps("每日資源").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), LEVEL_VIEW.name);
    EXPECT_EQ(app.frameInterval, 1 / 30.);
    player.goesBack().waits(2).taps("競技場").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), "ArenaView");
}

/// And no longer than they are seen.
TEST(Modes, ScreensFullOfMovingThingsRunTwiceAsSmoothly)
{
    Player player({.level = 40});
    auto isSmooth = [&](const auto&... screen) {
        player.opens(screen...).waits(1);
        bool is = app.frameInterval == 1 / 60.;
        player.goesBack().waits(1);
        return is && app.frameInterval == 1 / 30.;
    };
    EXPECT_TRUE(isSmooth(ACTIVITY_VIEW, ActivityPage()));
    EXPECT_TRUE(isSmooth(FESTIVAL_ACTIVITY_VIEW));
    EXPECT_TRUE(isSmooth(CALL_BACK_VIEW));
}
