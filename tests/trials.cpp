#include "app/manager/constants/items.h"
#include "app/manager/screens/trials.h"
#include "duel.h"
#include "message/trials.pb.h"
#include <gtest/gtest.h>

/// The server fights it again, and the way leads back to the trials.
TEST(Trials, AWonFightPaysAndTakesOneOfTheDay)
{
    Player player({.level = 60});
    teamOf(player, OURS);
    auto record = [&] { return player.role().state.get<msg::TrialsQueryRes>().trials(0); };
    player.opens(TRAIN_VIEW).waits(1).taps("金幣試煉").waits(1).taps("挑戰").waits(3);
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
    EXPECT_TRUE(player.sees("隊伍獎勵")) << player.reads();
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), gold);
    EXPECT_EQ(record().fight_times(), 1);
    player.taps("繼續").waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), TRAIN_VIEW.name);
}
