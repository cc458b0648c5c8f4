#include "app/manager/screens/trials.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "duel.h"
#include "message/trials.pb.h"
#include "vz/Date.h"
#include <gtest/gtest.h>

/// The server fights it again, and the way leads back to the trials.
TEST(Trials, AWonFightPaysAndTakesOneOfTheDay)
{
    Player player({.level = 60});
    callTheBest(player);
    auto record = [&] { return player.role().state.get<msg::TrialsQueryRes>().trials(0); };
    player.opens(TRAIN_VIEW).waits(1).taps("金幣試煉").waits(1).taps("挑戰");
    letThemFight(player);
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
    EXPECT_TRUE(player.sees("獲得獎勵")) << player.reads();
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), gold);
    EXPECT_EQ(record().fight_times(), 1);
    player.taps("繼續").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), TRAIN_VIEW.name);
}

/// The highest that was won is chosen at first; no other goes without a fight.
TEST(Trials, OnlyWhatWasWonIsFinishedAtOnce)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       role.changeInfo().set_vip(15);
                       for (auto& record : *role.state.change<msg::TrialsQueryRes>().mutable_trials()) {
                           record.set_difficulty(2);
                           record.set_progress(100);
                       }
                   }});
    auto done = [&] { return player.role().state.get<msg::TrialsQueryRes>().trials(0).fight_times(); };
    player.opens(TRAIN_VIEW).waits(1).taps("金幣試煉").waits(1).taps("一屋子金幣").taps("一鍵通關").waits(.5);
    EXPECT_TRUE(player.sees("還沒打贏過")) << player.reads();
    EXPECT_EQ(done(), 0);
    player.goesBack().waits(1).taps("金幣試煉").waits(1).taps("一鍵通關").waits(1);
    EXPECT_EQ(done(), 2) << "both of the day";
}

/// On Tuesdays there is treasure, on Wednesdays there isn't.
TEST(Trials, AFightCountsThoughItsDayIsOver)
{
    constexpr int TUESDAY = 2;
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       while (vz::localDate(role.server.now()).week != TUESDAY)
                           role.server.setTime(role.server.now() + vz::DAY);
                   }});
    callTheBest(player);
    auto wins = [&] { return player.role().state.get<msg::TrialsQueryRes>().trials(3).fight_times(); };
    player.opens(TRAIN_VIEW).waits(1).taps("寶物試煉").waits(1).taps("挑戰");
    letThemFight(player);
    player.server->setTime(player.server->now() + vz::DAY);
    player.waitsFor([&] { return wins() == 1; }, 600);
}
