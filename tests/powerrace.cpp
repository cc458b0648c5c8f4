/*
 * Checks the power race in a simulated game: what its screen shows, and that the server pays the
 * prizes once, for the power and rank that counted at the end. The tests jump through time with
 * goToDay(), change the player's heroes or line-up around the end, and then read the mails that
 * arrived. Since a mail's text holds the power or rank that was used, comparing it with the value
 * noted earlier shows which moment counted.
 */
#include "app/manager/screens/powerrace.h"
#include "app/manager/constants/functions.h"
#include "app/models/home/Door.h"
#include "app/models/powerrace/PowerRankingModel.h"
#include "app/rules/powerrace.h"
#include "copyBotHeroes.h"
#include "letters.h"
#include "server/rankings.h"
#include "vz/Clock.h"
#include "vz/Text.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t GOALS_MAIL = 37;

/// Day 1 is the one on which the server opened.
void goToDay(Player& player, int day, int64_t second)
{
    // Day 7, for example, goes six and a half days on from the opening and then back to midnight,
    // before the seconds are added.
    int64_t time = vz::startOfDay(player.server->opened() + (day - 1) * vz::DAY + vz::DAY / 2) + second;
    player.server->setTime(time);
    vz::Clock::get().setServerTime(static_cast<double>(time));
    player.waits(3);
}

/// The power that the mail with the prizes for goals names; empty without such a mail.
std::string paidPower(Player& player)
{
    auto& mails = player.role().state.get<save::Letters>().unread();
    auto mail = std::ranges::find(mails, GOALS_MAIL, &msg::ClientMail::entry);
    return mail == mails.end() ? "" : mail->body();
}

}

TEST(PowerRace, ShowsRankingGoalsAndPrize)
{
    Player player({.level = 20, .prepare = copyBotHeroes});
    ASSERT_TRUE(Door::open(FUNCTION_POWER_RANKING));
    player.waits(2);
    EXPECT_TRUE(player.sees("開服七天內") && player.sees("天")) << player.reads();
    player.taps("戰力獎勵").waits(2);
    EXPECT_TRUE(player.sees("10萬") && player.sees("120萬") && player.sees("我的戰力")) << player.reads();
    player.taps("大獎魔導士").waits(1).taps("圖卡").waits(2);
    EXPECT_TRUE(player.sees("曙瑤")) << player.reads();
}

/// The race ends on the seventh day at 21:30.
TEST(PowerRace, PaysOnceAtTheEnd)
{
    // 21:30 is second 77400. The first entry starts at 77300, and with goToDay()'s 3 seconds and
    // 61 more it is checked at 77364, still before the end; the second starts ten seconds after
    // the end.
    struct
    {
        int day;
        int64_t second;
        int mails;
    } constexpr TIMES[] = {{7, 21 * 3600 + 1700, 0}, {7, 21 * 3600 + 1810, 1}, {8, 60, 1}, {12, 60, 1}};
    for (bool isThere : {true, false}) {
        SCOPED_TRACE(isThere);
        Player player({.level = 30, .prepare = copyBotHeroes});
        ASSERT_GT(player.role().info().ability(), 30000) << "the first goal must be reached";
        for (auto& time : TIMES) {
            // In the second round time jumps over the whole end, straight to day 8, and the mail
            // must come all the same.
            if (!isThere && time.day == 7)
                continue;
            goToDay(player, time.day, time.second);
            player.waits(61);
            EXPECT_EQ(countMails(player, GOALS_MAIL), time.mails) << time.day << " " << time.second;
        }
    }
}

/// Right after the end, before the prizes are sent, a hero becomes stronger.
TEST(PowerRace, PaysForThePowerAtTheEnd)
{
    Player player({.level = 57, .prepare = copyBotHeroes});
    // goToDay() waits 3 seconds, so the power is read 2 seconds before the end, and the hero grows
    // 1 second after it.
    goToDay(player, 7, POWER_RACE_ENDS - 5);
    int64_t power = player.role().info().ability();
    player.waits(3);
    player.changes([](server::Player& role) {
        auto& hero = *role.state.change<msg::QueryMyselfHeroRes>().mutable_heroes(0);
        hero.set_level(hero.level() + 10);
    });
    ASSERT_GT(player.role().info().ability(), power);
    EXPECT_EQ(paidPower(player), vz::numberSwitch(static_cast<double>(power)));
}

/// The player tries a weaker line-up while the race ends.
TEST(PowerRace, PaysForGoalsThatWereReachedBefore)
{
    Player player({.level = 57, .prepare = copyBotHeroes});
    goToDay(player, 7, POWER_RACE_ENDS - 60);
    int64_t power = player.role().info().ability();
    player.changes([](server::Player& role) { role.changeInfo().set_units(0, 0); });
    ASSERT_LT(player.role().info().ability(), power);
    // 57 seconds were left, so this ends 93 seconds after the race.
    player.waits(150);
    EXPECT_EQ(paidPower(player), vz::numberSwitch(static_cast<double>(power)));
}

/// While the server is off, bots that would have become stronger must not pass players who can't play.
TEST(PowerRace, KeepsTheRankWhileTheServerIsOff)
{
    constexpr int64_t RANK_MAIL = 36;
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       copyBotHeroes(role);
                       role.changeInfo().set_level(30);
                   }});
    goToDay(player, 6, 21 * 3600);
    int64_t place = server::rankOf(player.role(), server::POWER);
    ASSERT_LE(place, 10) << "only ten places get a mail";
    // One jump over the end stands for the time without a server.
    goToDay(player, 30, 9 * 3600);
    // Only if the rank has fallen by now can the mail show that the earlier one counted.
    ASSERT_GT(server::rankOf(player.role(), server::POWER), place);
    auto& mails = player.role().state.get<save::Letters>().unread();
    auto mail = std::ranges::find(mails, RANK_MAIL, &msg::ClientMail::entry);
    ASSERT_NE(mail, mails.end());
    EXPECT_EQ(mail->body(), std::to_string(place));
}

TEST(PowerRace, FormatsPowerAndRemainingTime)
{
    Player player; // loads the texts
    using Model = PowerRankingModel;
    EXPECT_EQ(Model::getFormatStr(9999), "9999");
    // 萬 is ten thousand: 12.3456 of them, with one decimal left.
    EXPECT_EQ(Model::getFormatStr(123456), "12.3萬");
    EXPECT_EQ(Model::getTimeForamt(86400 + 3661).clock, "01:01:01");
    EXPECT_EQ(Model::getTimeForamt(86400 + 3661).days, 1);
    EXPECT_EQ(Model::getTimeForamt(-1).clock, "00:00:00");
}
