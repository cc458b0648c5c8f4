#include "app/manager/screens/dungeon.h"
#include "app/config/DungeonOffer.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/models/dungeon/DungeonModel.h"
#include "app/rules/dungeon.h"
#include "message/dungeon.pb.h"
#include "player.h"
#include "save/save.pb.h"
#include "screen.h"
#include "table/towers.pb.h"
#include <gtest/gtest.h>

namespace {

/// Some steps, by what waits there.
enum Step : int64_t { FIGHT = 1, BOX = 2, MAP_PIECE = 4, BUFF = 6, LATER_FIGHT = 7, MERCHANT = 8, LATE_BOSS = 23 };

auto& run(server::Player& role)
{
    return role.state.change<msg::DungeonBaseInfo>();
}

/// A player before this step of the dungeon.
Player::Options beforeStep(int64_t step, std::function<void(msg::DungeonBaseInfo&)> also = {})
{
    return {.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 60, .prepare = [=](server::Player& role) {
                run(role).set_current_progress(step - 1);
                if (also)
                    also(run(role));
            }};
}

int64_t currentStep(Player& player)
{
    return run(player.role()).current_progress() + 1;
}

}

TEST(Dungeon, OpensABoxOnceAndGoesOn)
{
    Player player(beforeStep(BOX));
    int64_t gold = player.owns(ITEM_GOLD_ENTRY);
    player.opens(DUNGEON_VIEW).taps("打開").waits(4);
    EXPECT_GT(player.owns(ITEM_GOLD_ENTRY), gold);
    EXPECT_EQ(currentStep(player), 3);
    player.taps("點一下畫面").waits(1);
    EXPECT_TRUE(player.sees("挑戰")) << player.reads();
}

TEST(Dungeon, SweepsWonFightsAfterAReset)
{
    Player player(beforeStep(LATER_FIGHT, [](auto& info) {
        info.set_fight_progress(3);
        info.set_refresh_clean_fight_progress(3);
    }));
    player.opens(DUNGEON_VIEW);
    EXPECT_FALSE(player.sees("掃蕩\n"));
    player.taps("重置").waits(1).taps("確定").waits(1);
    EXPECT_EQ(currentStep(player), 1);
    EXPECT_TRUE(player.sees("獎勵60%")) << "the prizes beside the button are those of a fight";
    player.taps(*screen::button("掃蕩")).waits(2);
    EXPECT_EQ(currentStep(player), 2) << player.reads();
    EXPECT_EQ(run(player.role()).refresh_cnt(), 0);
}

/// The player has never been there, or reset it late the day before. Today's reset is for a second run.
TEST(Dungeon, TakesNoResetThatChangesNothing)
{
    for (int64_t fightsToSweep : {0, 3}) {
        Player player(beforeStep(FIGHT, [=](auto& info) {
            info.set_can_clean_fight_progress(fightsToSweep);
            info.set_refresh_clean_fight_progress(fightsToSweep);
        }));
        player.opens(DUNGEON_VIEW).taps("重置").waits(1).taps("確定").waits(1);
        EXPECT_EQ(run(player.role()).refresh_cnt(), 1) << player.reads();
    }
}

TEST(Dungeon, GoesOnAfterAWonFight)
{
    Player player(beforeStep(FIGHT));
    constexpr int64_t WEAK_ENEMIES = 1001110;
    player.changes([](server::Player& role) { role.state.change<save::DungeonStep>().set_group(WEAK_ENEMIES); });
    player.opens(DUNGEON_VIEW).taps("挑戰").waits(3);
    player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), DUNGEON_VIEW.name);
    EXPECT_EQ(currentStep(player), 2) << player.reads();
    EXPECT_TRUE(player.sees("打開"));
}

TEST(Dungeon, KeepsABuffForTheRestOfTheRun)
{
    Player player(beforeStep(BUFF));
    player.opens(DUNGEON_VIEW).taps("+5%").waits(2);
    ASSERT_EQ(run(player.role()).buff_list_size(), 1);
    player.taps("挑戰").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name);
    auto& fight = player.role().state.get<msg::DungeonFightChallengeRes>().fight_arg();
    EXPECT_EQ(fight.attackers(0).effects(0).level(), 5);
}

TEST(Dungeon, PaysTheTreasureOfACompleteMap)
{
    Player player(beforeStep(MAP_PIECE, [](auto& info) { info.set_treasure_map_progress(MAX_MAP_NUM - 1); }));
    player.opens(DUNGEON_VIEW).taps("收下碎片").waits(1);
    EXPECT_TRUE(player.sees("地圖碎片 7/7")) << player.reads();
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.taps("挖寶").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds + 200);
    EXPECT_EQ(run(player.role()).treasure_map_progress(), 0);
}

/// The player went on without using his complete map. He can still dig after a reset.
TEST(Dungeon, AllowsUsingACompleteMapLater)
{
    Player player(beforeStep(LATE_BOSS, [](auto& info) { info.set_treasure_map_progress(MAX_MAP_NUM); }));
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.opens(DUNGEON_VIEW).taps("重置").waits(1).taps("確定").waits(1).taps("挖寶").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds + 200);
    player.taps("點一下畫面").waits(1).taps("重置").waits(1).taps("確定").waits(1);
    EXPECT_EQ(currentStep(player), 1) << player.reads();
}

TEST(Dungeon, RaisesThePriceWithEachPurchase)
{
    Player player(beforeStep(MERCHANT));
    player.opens(DUNGEON_VIEW);
    for (int64_t cost : {0, 20, 40}) {
        int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
        player.taps("買下").waits(2).taps("點一下畫面").waits(1);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds - cost);
    }
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.server->delay(2);
    player.taps("買下").waits(1).taps("買下").waits(6); // a second tap on a slow connection
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds - 80);
    player.taps("點一下畫面").waits(1).taps("繼續前進").waits(5);
    EXPECT_EQ(currentStep(player), 9);
}

/// On a slow connection, the merchant's first offer, which is free, is shown until the present one has come.
TEST(Dungeon, SellsNothingBeforeThePriceIsKnown)
{
    Player player(beforeStep(MERCHANT));
    player.changes([](server::Player& role) { role.state.change<save::DungeonStep>().set_bought(3); });
    player.server->delay(2);
    player.opens(DUNGEON_VIEW).taps("買下").waits(9);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000);
    EXPECT_TRUE(player.sees("80")) << player.reads();
}

TEST(Dungeon, CanBeFinished)
{
    Player player(beforeStep(FIGHT, [](auto& info) { info.set_can_clean_fight_progress(15); }));
    DungeonModel model;
    player.waits(1);
    using Request = void (DungeonModel::*)();
    const std::map<DungeonStep, Request> ON{{DUNGEON_FIGHT, &DungeonModel::sweepBattle},
                                            {DUNGEON_BOSS, &DungeonModel::sweepBattle},
                                            {DUNGEON_MAP, &DungeonModel::reqTreasureComplete},
                                            {DUNGEON_BOX, &DungeonModel::reqGetBoxRewards},
                                            {DUNGEON_STORE, &DungeonModel::reqBuyComplete}};
    for (int64_t step = 1; step <= model.maxProgress(); step++) {
        ASSERT_EQ(model.curProgress(), step);
        EXPECT_EQ(model.statusOf(step), DungeonModel::Current);
        if (model.kind() == DUNGEON_BUFF)
            model.reqBuyBuff(step % 3);
        else
            std::invoke(ON.at(model.kind()), model);
        player.waits(1);
    }
    EXPECT_TRUE(model.isMaxProgress());
    EXPECT_EQ(model.baseInfo()->fight_progress(), 15);
    player.opens(DUNGEON_VIEW);
    EXPECT_TRUE(player.sees("三十關都走完了")) << player.reads();
}

TEST(Dungeon, FindsTheOfferForEachPurchase)
{
    constexpr std::string_view RANGE = "1,1:20,450:20,40:0:10|4,5:20,450:45,90:80";
    EXPECT_EQ(DungeonOffer::find(RANGE, 1)->discount, 10);
    auto later = DungeonOffer::find(RANGE, 5);
    ASSERT_TRUE(later);
    EXPECT_EQ(std::pair(later->cost_num, later->max_num), std::pair(int64_t{80}, int64_t{90}));
    EXPECT_EQ(later->discount, 0);
    EXPECT_FALSE(DungeonOffer::find(RANGE, 2));
    EXPECT_FALSE(DungeonOffer::find("", 1));
}
