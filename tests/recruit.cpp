#include "app/manager/constants/items.h"
#include "app/manager/screens.h"
#include "player.h"
#include <gtest/gtest.h>

/// The free draw first, then what a draw costs; who taps twice pays once, who can't pay draws nothing.
TEST(Recruit, CostsWhatItSays)
{
    constexpr int64_t TEN = 2680;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, TEN + 100}}, .level = 30});
    auto seesAll = [&] {
        for (int i = 0; i < 40 && !player.sees("確定"); i++) {
            player.waits(1);
            if (player.sees("點一下"))
                player.taps("點一下");
        }
    };
    player.opens(RECRUIT_VIEW, 2).waits(1).taps("召喚1次").waits(2);
    seesAll();
    EXPECT_TRUE(player.sees("召喚結果"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), TEN + 100);
    player.taps("確定").waits(.5).tapsPicture("ui/btn_yellow").waits(2);
    seesAll();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    player.taps("再10次").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    EXPECT_TRUE(player.sees("鑽石不夠")) << player.reads();
}

/// Matches go first, then diamonds; the sure prize comes when its count has run down.
TEST(AwakenBox, TakesMatchesBeforeDiamondsAndKeepsItsPromise)
{
    constexpr vz::Screen<> BOX{"AwakenBoxView"};
    constexpr int64_t CRYSTAL = 411;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 800}, {ITEM_TAVERN_AWAKE_PIECE, 10}}, .level = 40});
    auto opens = [&](const char* words) {
        player.taps(words).waits(3);
        if (player.sees("點一下"))
            player.taps("點一下").waits(1);
    };
    player.opens(BOX);
    opens("開啟10次");
    EXPECT_EQ(player.owns(ITEM_TAVERN_AWAKE_PIECE), 0);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 800);
    EXPECT_GT(player.owns(CRYSTAL), 0) << "it was promised after five";
    opens("開啟10次");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    opens("開啟10次");
    EXPECT_TRUE(player.sees("鑽石不夠")) << player.reads();
}

/// Care makes the tree grow; what waited in the chests of a level isn't lost when it grows beyond.
TEST(WishTree, GrowsByCareAndLosesNoChest)
{
    constexpr vz::Screen<> TREE{"WishView"}, TASKS{"wish.WishTaskView"};
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}, {ITEM_GOLD_ENTRY, 0}}, .level = 40});
    player.changes([](server::Player& role) {
        role.add(ITEM_WISH_ENTRY, 300);
        for (auto& task : *role.state.get<msg::QueryMyselfRes>().mutable_dipper_tasks())
            task.set_status(1);
    });
    player.opens(TREE).taps("許願").waits(2);
    EXPECT_TRUE(player.sees("0/1")) << player.reads();
    player.taps("點一下").waits(1).opens(TASKS).taps("領取").waits(1);
    EXPECT_GE(player.owns(ITEM_WISH_ENTRY), 350);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 30) << "from the chest of the first level";
    EXPECT_TRUE(player.sees("許願樹長到2級")) << player.reads();
}
