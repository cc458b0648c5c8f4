/*
 * Plays through the bag and the panels reached from it: selling, combining, decomposing, opening
 * boxes, exchanging stones and following links to stores. Most tests give a Player a known stock,
 * tap through the dialogs, wait for the server and compare what is owned afterwards. Two steps
 * skip the screen: combining all gems calls the server's handler directly, and an exchange that
 * doesn't fit is sent through the role model. Tests that go on in the bag after receiving
 * something first tap the prizes away.
 */
#include "app/manager/screens/bag.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/rules/prize.h"
#include "app/views/common/RewardsPanel.h"
#include "letters.h"
#include "message/artifact.pb.h"
#include "message/login.pb.h"
#include "player.h"
#include "screen.h"
#include "server/Feature.h"
#include <gtest/gtest.h>

namespace {

// Four gems of one size make one of the next.
constexpr int64_t SMALL_GEM = 40101, GEM = 40102, BIG_GEM = 40103, CONSTELLATION = 105000, CRYSTAL_PIECE = 210001,
                  CHOICE = 20206, FRAME_ITEM = 200164;

// Gold is appended with an amount of 0, so tests can compare it with absolute sums. A test that
// needs gold of its own must fill the options itself, or the list would hold two entries for gold.
Player::Options playerWith(std::vector<server::Price> things)
{
    things.push_back({ITEM_GOLD_ENTRY, 0});
    return {.has = std::move(things), .level = 60};
}

}

TEST(Bag, SellsOnlyAfterConfirmation)
{
    Player player(playerWith({{SMALL_GEM, 5}}));
    player.opens(BAG_VIEW, ITEM_TAG_FUSHI).taps("出售").waits(.5);
    // The amount starts at 1, so two steps make it 3: 5 - 3 = 2 gems remain and bring 3 * 100
    // gold. The first yellow button only asks for confirmation, the second one sells.
    player.tapsPicture("row_step_plus").tapsPicture("row_step_plus").tapsPicture("btn_yellow").waits(.5);
    EXPECT_EQ(player.owns(SMALL_GEM), 5) << "the sale isn't confirmed yet";
    player.tapsPicture("btn_yellow").waits(2);
    EXPECT_EQ(player.owns(SMALL_GEM), 2);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 3 * 100);
}

TEST(Bag, SellsNothingWithoutRoomForTheGold)
{
    Player player(playerWith({{SMALL_GEM, 5}}));
    // The sum exceeds the maximum of 999,999,999, so the stock is filled to the brim and even the
    // price of a single gem finds no room.
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 1'000'000'000); }); // he keeps what he can hold
    player.opens(BAG_VIEW, ITEM_TAG_FUSHI).taps("出售").waits(.5);
    player.tapsPicture("btn_yellow").waits(.5).tapsPicture("btn_yellow").waits(1);
    EXPECT_EQ(player.owns(SMALL_GEM), 5);
    EXPECT_TRUE(player.sees("已經裝滿了")) << player.reads();
}

TEST(Bag, CombinesFourGemsAndRemovesAnEmptyStack)
{
    Player player(playerWith({{SMALL_GEM, 8}}));
    player.opens(BAG_VIEW, ITEM_TAG_FUSHI).taps("合成").waits(.5);
    // One step raises the amount from 1 to 2. That takes 2 * 4 = 8 small gems, the whole stack,
    // which must then vanish from the list.
    player.tapsPicture("row_step_plus").tapsPicture("btn_yellow").waits(2);
    EXPECT_EQ(player.owns(SMALL_GEM), 0);
    EXPECT_EQ(player.owns(GEM), 2);
    player.tapsPicture("ui/arrow").waits(.5); // a tap anywhere closes the prizes
    EXPECT_TRUE(player.sees("粗玉")) << player.reads();
    EXPECT_FALSE(player.sees("碎玉")) << player.reads();
}

TEST(Bag, DecomposesConstellationsAndCombinesCrystalPieces)
{
    Player player(playerWith({{CONSTELLATION, 3}, {CRYSTAL_PIECE, 130}, {ITEM_STAR_STONE_ENTRY, 0}}));
    player.opens(BAG_VIEW, ITEM_TAG_RUNES).taps("分解").waits(.5);
    player.tapsPicture("btn_yellow").waits(.5).tapsPicture("btn_yellow").waits(2);
    EXPECT_EQ(player.owns(CONSTELLATION), 2);
    EXPECT_EQ(player.owns(ITEM_STAR_STONE_ENTRY), 8);

    // The first tap closes the prizes of the decomposition, which would otherwise still cover the
    // bag. The finished crystal is then looked up in the hero data, since it isn't counted as a
    // stack like its pieces.
    player.tapsPicture("ui/arrow").taps("龍晶").taps("合成").waits(.5).tapsPicture("btn_yellow").waits(2);
    EXPECT_LT(player.owns(CRYSTAL_PIECE), 130);
    EXPECT_EQ(player.role().state.get<msg::QueryMyselfHeroRes>().dragon_crystal_size(), 1);
}

TEST(Bag, OpensABoxOnlyAfterAChoice)
{
    Player player(playerWith({{CHOICE, 3}, {ITEM_TAVERN_NORMAL_TICKET, 0}, {ITEM_TAVERN_AWAKE_PIECE, 0}}));
    player.opens(BAG_VIEW, ITEM_TAG_CONSUMABLES).taps("使用").waits(.5);
    // Nothing is ticked yet, so this tap must not use up a box.
    player.tapsPicture("btn_yellow");
    EXPECT_EQ(player.owns(CHOICE), 3);
    player.tapsPicture("row_check_box").tapsPicture("row_step_plus").tapsPicture("btn_yellow").waits(.5);
    player.tapsPicture("btn_yellow").waits(2);
    EXPECT_EQ(player.owns(CHOICE), 1);
    // Two boxes are opened and each gives 2 of the chosen prize. Summing over the tickets and
    // pieces makes the check independent of which box is ticked first.
    EXPECT_EQ(player.owns(ITEM_TAVERN_NORMAL_TICKET) + player.owns(ITEM_TAVERN_AWAKE_PIECE) +
                  player.owns(ITEM_TAVERN_DIAMONT_TICKET),
              4)
        << "the chosen prize, twice";
}

TEST(Bag, MailsWhatABoxHoldsBeyondTheLimit)
{
    constexpr int64_t BOX = 200048, GOLD = 60'000, MAXIMUM = 999'999'999;
    // There is room for only 30,000 more gold while two boxes hold 120,000. The stock must end at
    // the maximum and the remaining 90,000 must arrive by mail.
    Player player({.has = {{BOX, 2}, {ITEM_GOLD_ENTRY, MAXIMUM - GOLD / 2}}, .level = 60});
    player.opens(BAG_VIEW, ITEM_TAG_CONSUMABLES).taps("使用").waits(.5).tapsPicture("row_step_plus");
    player.tapsPicture("btn_yellow").waits(2);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), MAXIMUM);
    auto& mail = *player.role().state.get<save::Letters>().unread().rbegin();
    ASSERT_EQ(mail.entry(), UNCLAIMED_PRIZES_MAIL);
    ASSERT_EQ(mail.prizes_size(), 1);
    EXPECT_EQ(mail.prizes(0).amount(), 2 * GOLD - GOLD / 2);
}

TEST(Bag, UsesAFrameOnlyOnce)
{
    Player player(playerWith({{FRAME_ITEM, 1}}));
    // Picks the frame by its picture first, because the bag holds other things and "使用" applies to
    // the selected one.
    auto useFrame = [&] {
        player.tapsPicture(fmt::format("itemIcon/{}", FRAME_ITEM)).taps("使用").waits(.5).tapsPicture("btn_yellow");
        player.waits(2);
    };
    player.opens(BAG_VIEW, ITEM_TAG_CONSUMABLES);
    useFrame();
    EXPECT_EQ(player.owns(FRAME_ITEM), 0);
    // Hands out a second copy directly on the server, so that the refusal can be tested with an
    // item in stock.
    player.changes([](server::Player& role) { role.add(FRAME_ITEM, 1); });
    player.tapsPicture("arrow").waits(1); // a tap closes the prizes
    useFrame();
    EXPECT_EQ(player.owns(FRAME_ITEM), 1) << "the player already has this frame";
}

TEST(Bag, CombinesMaterialsForMissingItems)
{
    constexpr int64_t OIL = 212001, ORE = 211001; // four ores make one oil
    Player player(playerWith({{ORE, 11}, {OIL, 1}}));
    player.opensPanel(GAIN_RESOURCE_PANEL, OIL, 5);
    EXPECT_TRUE(screen::topmost(screen::showsPicture(displayInfo(ORE).picture))) << "the price is shown";
    // Five oils are asked for, but 11 ores are enough for only 11 / 4 = 2, which cost 8 and leave
    // 3. The line breaks around the 8 keep it from matching inside a longer number such as 18.
    EXPECT_TRUE(player.sees("\n8\n")) << player.reads();
    player.taps("合成").waits(1);
    EXPECT_EQ(player.owns(OIL), 1 + 2);
    EXPECT_EQ(player.owns(ORE), 3);
    player.opensPanel(GAIN_RESOURCE_PANEL, OIL, 5);
    // The 3 ores left are fewer than the 4 needed for one oil, so combining is no longer offered.
    EXPECT_FALSE(player.sees("合成")) << player.reads();
}

/// The link to a store opens the store, not the mode in which its currency is earned. What no store sells can be made
/// of something that one does.
TEST(Bag, LinksToTheStoreThatSellsAnItem)
{
    constexpr int64_t CRYSTAL = 412, RARE_WICK = 400022, COMBINED_OIL = 212006;
    struct Case
    {
        int64_t item;
        // The name of the store as the panel shows it, and a text that tells this store from the
        // others once it is open.
        const char *store, *soldOnlyThere;
    };
    for (auto& [item, store, soldOnlyThere] : {Case{CRYSTAL, "競技場商店", "覺醒晶"},
                                               {RARE_WICK, "遠征商店", "石墩燈芯"},
                                               {COMBINED_OIL, "龍晶商店", "龍鱗碎片"}}) {
        Player player({.level = 60});
        player.opensPanel(GAIN_RESOURCE_PANEL, item, 0);
        auto name = app.scene->find([store](vz::Node& node) {
            auto label = dynamic_cast<vz::Label*>(&node);
            return label && label->text() == store;
        });
        ASSERT_TRUE(name) << player.reads();
        // The button is searched for beside the store's name, under the same parent, so that a
        // link in another row isn't taken by mistake.
        player.taps(*name->parent()->find([](vz::Node& node) { return dynamic_cast<vz::Button*>(&node) != nullptr; }));
        player.waits(2);
        // All three stores open under the same view name, so this alone doesn't show that the
        // right one was reached. The goods checked next do.
        EXPECT_EQ(app.scene->getTopViewName(), STORE_VIEW.name);
        EXPECT_TRUE(player.sees(soldOnlyThere)) << player.reads();
    }
}

TEST(Bag, ReportsOnlyGemsThatRemainAfterCombining)
{
    Player player(playerWith({{SMALL_GEM, 16}, {GEM, 0}}));
    msg::ArtifactGemstoneComposeAllReq all;
    msg::ArtifactGemstoneComposeAllRes made;
    // 16 small gems make 4 gems, and these make 1 big one. The gems in between are used up again,
    // so they may appear neither in the answer nor in the stock.
    player.changes([&](server::Player& role) { server::handlerOf(all)->call(role, all, &made); });
    ASSERT_EQ(made.prizes_size(), 1) << made.ShortDebugString();
    EXPECT_EQ(made.prizes(0).refer(), BIG_GEM);
    EXPECT_EQ(player.owns(GEM), 0);
}

/// Common stones are exchanged only for those of common heroes, rare ones for those of rare heroes.
TEST(Bag, ExchangesStonesOnlyForTheRightHeroes)
{
    constexpr int64_t COMMON = 2091, GREAT = 3051;
    struct Case
    {
        int64_t stone, hero;
        bool fits;
    };
    for (auto& [stone, hero, fits] : {Case{OMNIPOTENT_SOUL_STONE_ENTRY, COMMON, true},
                                      {OMNIPOTENT_SOUL_STONE_ENTRY, GREAT, false},
                                      {SSR_SOUL_STONE_ENTRY, GREAT, true},
                                      {SSR_SOUL_STONE_ENTRY, COMMON, false}}) {
        // Starting with none of the hero's stones makes the final count 1 after an exchange and 0
        // after a refusal, which is what fits converts to.
        Player player(playerWith({{stone, 5}, {hero, 0}}));
        player.opensPanel(GAIN_RESOURCE_PANEL, hero, 0);
        ASSERT_EQ(player.sees("交換"), fits) << stone << " for " << hero;
        if (fits)
            player.taps("交換").taps("確定");
        else
            app.roleModel->soulStoneConvertReq(stone, hero, 1); // a manipulated client may send it anyway
        player.waits(1);
        EXPECT_EQ(player.owns(hero), fits);
    }
}

/// A tap anywhere closes the prizes. The second one must not open the bag.
TEST(Prizes, AreClosedByADoubleTapThatOpensNothingBeneath)
{
    Player player;
    // The bag's button is looked up before the prizes appear, while it is still on top. Both taps
    // then go to its place on the screen, though the panel lies over it.
    auto& bag = *screen::topmost(screen::shows("背包"));
    RewardsPanel::show({makePrize(ITEM_GOLD_ENTRY, 5)});
    player.waits(1);
    screen::tap(bag);
    // The short pause makes the second tap follow closely on the one that closes the panel. Had it
    // reached the button, the bag would be the top view instead of the home screen.
    player.waits(.2);
    screen::tap(bag);
    player.waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
}
