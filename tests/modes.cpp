#include "app/manager/screens/modes.h"
#include "advance_time.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/activity.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/comeback.h"
#include "app/manager/screens/escort.h"
#include "app/manager/screens/festival.h"
#include "app/models/RoleModel.h"
#include "app/rules/tournament.h"
#include "player.h"
#include "save/astrology.pb.h"
#include "save/championship.pb.h"
#include "save/halvane.pb.h"
#include "vz/Date.h"
#include <gtest/gtest.h>

TEST(Modes, FindTheNextTournamentDay)
{
    constexpr int64_t NOON = 12 * 3600;
    int64_t monday = vz::startOfDay(1'700'000'000);
    while (vz::localDate(monday).week != 1)
        monday = vz::startOfDay(monday + vz::DAY + NOON);
    // For each day after the server's opening on a Monday: the day of the next tournament.
    constexpr int NEXT[] = {2, 2, 2, 6, 6, 6, 6, 9, 9, 9, 12, 12, 12, 16};
    for (int day = 0; day < static_cast<int>(std::size(NEXT)); day++) {
        SCOPED_TRACE(day);
        int64_t opens = tournament::nextTournamentDay(monday + NOON, monday + day * vz::DAY + NOON);
        EXPECT_EQ(opens, monday + NEXT[day] * vz::DAY);
    }
}

TEST(Modes, OpenFromTheirCardOrSayWhatIsMissing)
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

TEST(Modes, ListTheArenaAmongTheContestsToo)
{
    Player player({.level = 26});
    player.opens(PVP_SELECT_VIEW, 0).waits(2).taps("競技場").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), "ArenaView");
}

/// The hours with more rewards begin while the player looks at the cards.
TEST(Modes, AnnounceMoreRewardsAsSoonAsTheyBegin)
{
    Player player({.level = 60});
    auto expectSoon = [&](const char* bonus) {
        EXPECT_FALSE(player.sees(bonus)) << player.reads();
        EXPECT_TRUE(player.waits(12).sees(bonus)) << player.reads();
    };
    int64_t today = vz::startOfDay(player.server->now());
    advanceTo(player, today + 12 * vz::HOUR - 10).opens(CHALLENGE_SELECT_VIEW);
    expectSoon("獎勵加倍中");
    advanceTo(player, today + 18 * vz::HOUR - 10).opens(PVP_SELECT_VIEW, 0);
    expectSoon("積分加倍中");
}

/// Only while these screens are open.
TEST(Modes, UseADoubledFrameRateOnAnimatedScreens)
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

    app.frameInterval = 1 / 60.; // the player's setting, which this screen overrides
    player.opens(TRANSPORT_VIEW, false);
    EXPECT_EQ(app.frameInterval, 1 / 30.);
    player.goesBack().waits(1);
    EXPECT_EQ(app.frameInterval, 1 / 60.);
}

/// The red dot disappears with the last attempt of the day.
TEST(Modes, ShowARedDotWhileAttemptsAreLeft)
{
    constexpr int64_t MODES[] = {FUNCTION_ASTROLOGY, FUNCTION_TOP_FIGHT, FUNCTION_HALVANE};
    constexpr int64_t UNTIL_NOON = 36 * 3600; // noon on Monday
    Player player({.has = {{ITEM_GOLD_ENTRY, 1'000'000}}, .level = 60, .time = Player::Options().time + UNTIL_NOON});
    for (int64_t mode : MODES)
        EXPECT_EQ(app.roleModel->getRedPointState(mode), 1) << mode;
    player.changes([](server::Player& role) {
        role.state.change<save::Astrology>().set_looks(1000);
        role.state.change<save::Championship>().set_score(1000);
        role.state.change<save::Championship>().set_rest_fights(0);
        role.state.change<save::HalvaneFighter>().set_times(0);
    });
    player.waits(1);
    for (int64_t mode : MODES)
        EXPECT_EQ(app.roleModel->getRedPointState(mode), 0) << mode;
}
