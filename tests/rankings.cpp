/*
 * Drives the ranking views through a simulated player, who taps labels by their text and then
 * reports what the screen shows. The tests prepare the server's state first and open a view
 * afterwards, so the loaded lists already contain it. They wait after a tap, because replies and
 * rows arrive in later frames.
 */
#include "app/manager/constants/rankings.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/screens/rankings.h"
#include "app/models/RoleModel.h"
#include "app/views/rankings/RankingDialog.h"
#include "message/tower.pb.h"
#include "player.h"
#include "server/guild.h"
#include <gtest/gtest.h>

TEST(Rankings, LoadEachTabOnce)
{
    Player player({.level = 60});
    player.opens(RANKING_VIEW, RANKING_TOWER).waits(1);
    ASSERT_TRUE(player.sees("層數")) << player.reads();
    auto top = [&] { return player.reads().substr(0, 400); }; // a long list is filled over several frames
    player.taps("戰力").waits(1);
    ASSERT_TRUE(player.sees(player.role().info().nickname()));
    // Kept to compare with the same tab after leaving it. Both tabs have been loaded by now, so
    // the switches that follow must work without the server.
    auto power = top();
    player.server->refuseNext(1); // would show an error if a request was sent
    player.taps("無盡塔").waits(1);
    EXPECT_TRUE(player.sees("層數"));
    player.taps("戰力").waits(1);
    EXPECT_EQ(top(), power);
}

TEST(Rankings, ShowAGuildsNameOfDigitsWhole)
{
    Player player({.level = 60});
    player.changes([](server::Player& role) {
        for (auto& [id, guild] : server::guilds(role.server))
            server::guildById(role.server, id)->mutable_record()->set_name("5201314");
    });
    player.opens(RANKING_VIEW, RANKING_ABILITY).waits(1);
    // Read as a number, 5201314 would be cut to 520萬 (5201314 / 10000 = 520), so the name must not
    // pass through number formatting.
    EXPECT_FALSE(player.sees("520萬")) << player.reads();
    EXPECT_TRUE(player.sees("5201314"));
}

/// The pop-up of a mode shows the ranking, its prizes with the player's own rank, and cards of other players.
TEST(Rankings, ShowPrizesAndPlayersInAPopUp)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       // Puts the player first in the tower ranking, on which the rank checked
                       // below depends.
                       role.state.change<msg::TowerQueryRes>().mutable_info()->set_can_clean_fight_progress(999);
                   }});
    using Row = RankingModel::Row;
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{
            .tabs = {{.rank_type = RANKING_TOWER,
                      .name = 151231,
                      .columns = RankingModel::withPlayerColumns({&Row::arg1, &Row::level, &Row::arg2}),
                      .ownColumns = {&Row::rank, &Row::arg1, &Row::arg2},
                      .title = {1058, 4102, 4123, 0},
                      .values = {&Row::arg1, &Row::arg2},
                      .request = RankingModel::rankingRequest<msg::TowerLadderReq, msg::TowerLadderRes>()}},
            .prizes = {{4329, RANKING_TOWER,
                        rankings::PrizeTab::bandsOf(Setting("[[1,476110],[10,476140],[50,476150]]"))}}})
        ->open();
    player.waits(1);
    EXPECT_TRUE(player.sees("999")) << player.reads();
    player.taps("傷害獎勵").waits(1);
    // A band begins after the end of the one before it: the limits 1, 10 and 50 give 1, 2 - 10 and
    // 11 - 50.
    EXPECT_TRUE(player.sees("2 - 10")) << player.reads();
    EXPECT_TRUE(player.sees("11 - 50"));
    EXPECT_TRUE(player.sees("目前第1名"));
    EXPECT_FALSE(player.sees("層數"));
    auto others = player.server->bots.all();
    // The bot with the highest level is taken for second place, behind the player.
    auto& second = **std::ranges::max_element(others, {}, [](auto& who) { return who->level(); });
    player.taps("無盡塔").waits(1).taps(second.info().nickname()).waits(1);
    EXPECT_TRUE(player.sees("玩家資訊")) << player.reads();
}
