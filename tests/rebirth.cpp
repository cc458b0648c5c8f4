/*
 * Checks what the pages for rebirth, exchange and swapping take from the player and what they give
 * back. A test prepares the server's role, then taps through a page or calls RenascenceModel
 * directly, waits for the reply and compares the server's record, the client's copy or the text on
 * the screen. Replies come later than the taps, and several tests widen this gap with a delay or
 * cut the connection within it. Many cases keep one rule: materials come back once, as the item in
 * which they were paid, even if a swap has moved the upgrades to someone else.
 */
#include "app/manager/screens/rebirth.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/RenascenceModel.h"
#include "app/models/home/Door.h"
#include "app/rules/equipment.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/rebirth/ArtifactRebornPanel.h"
#include "app/views/rebirth/ExchangePanel.h"
#include "app/views/rebirth/HeroQualityPanel.h"
#include "app/views/rebirth/RebornPanel.h"
#include "letters.h"
#include "message/login.pb.h"
#include "player.h"
#include "rebirth_pages.h"
#include "save/heroes.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include <gtest/gtest.h>

// Also the entry of his stones as an item: {HERO, 200} among a player's belongings means 200
// stones. The tests change this hero without adding him first, unlike the others.
constexpr int64_t HERO = 3011;
constexpr int64_t WHETSTONE = 25010; // an artifact
constexpr int64_t PRICE = 200;       // of a hero's rebirth, in diamonds

// The same item may stand in several rows, so their amounts are added up. An item that isn't in
// the list gives 0.
static int64_t amountOf(const Prizes& prizes, int64_t item)
{
    int64_t sum = 0;
    for (auto& prize : prizes)
        sum += prize.refer() == item ? prize.amount() : 0;
    return sum;
}

// Relies on give() appending to the list: the last artifact is taken for the new one. The result
// refers to the server's state itself, so a caller can go on to set other values, such as the
// refine level.
static msg::ArtifactRecord& addWhetstone(server::Player& role, int64_t level)
{
    role.give(TYPE_ARTIFACT, WHETSTONE, 1);
    auto& added = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts()->rbegin();
    added.set_level(level);
    return added;
}

// An Item must exist below the given node, because the result of the search is dereferenced at
// once.
static vz::Node& firstItem(vz::Node& on)
{
    return *on.find([](vz::Node& node) { return dynamic_cast<Item*>(&node); });
}

/// Taps the place for the chosen item, by default the empty one, and takes the first item of the list.
static void chooseFirstItem(Player& player, vz::Node* place = nullptr)
{
    (place ? player.taps(*place) : player.taps("點這裡選擇")).waits(1);
    // The search for an item starts at the dialog, so that none of the page around it can be taken
    // instead.
    auto dialog = app.scene->getTopView()->find([](vz::Node& node) { return dynamic_cast<LayerDialog*>(&node); });
    player.taps(firstItem(*dialog)).waits(2);
}

/// Upgrades a hero, then resets him: all materials must be returned.
TEST(Rebirth, ReturnsTheMaterialsOfAHero)
{
    constexpr int64_t ADVANCE = 20;
    Player player({.has = {{ITEM_GOLD_ENTRY, 1'000'000}, {ITEM_DIAMOND_ENTRY, 500}, {ADVANCE, 900}, {HERO, 200}},
                   .level = 40,
                   .prepare = [](server::Player& role) { role.changeHero(HERO)->set_level(30); }});
    // Measured before the upgrade, so the comparison at the end covers whatever gold evolution()
    // takes.
    auto gold = player.owns(ITEM_GOLD_ENTRY);
    app.roleModel->getHeroByHeroEntry(HERO)->evolution();
    player.waits(.5);
    ASSERT_EQ(player.role().hero(HERO)->grade(), 1);
    // Without this check, the last comparison would also pass if the upgrade had cost nothing.
    ASSERT_LT(player.owns(ADVANCE), 900);

    player.opens(RENASCENCE_VIEW, REBIRTH, HEROES);
    player.taps("點這裡選擇").waits(.6).taps("蒼嵐").waits(1);
    player.tapsPicture("ui/btn_yellow").waits(1).taps("確定").waits(1.5);
    EXPECT_TRUE(player.sees("重生成功"));
    EXPECT_EQ(player.role().hero(HERO)->level(), 1);
    EXPECT_EQ(player.role().hero(HERO)->grade(), 0);
    EXPECT_EQ(player.owns(ADVANCE), 900);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), gold);
    // The price itself is not returned: 500 - 200 leaves 300.
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 500 - PRICE);
}

TEST(Rebirth, MailsTheGoldForWhichThePlayerHasNoRoom)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, PRICE}}, .level = 40, .prepare = [](server::Player& role) {
                       // An upgraded grade gives the rebirth something to pay back. The level
                       // stays as it was.
                       role.changeHero(HERO)->set_grade(1);
                       role.add(ITEM_GOLD_ENTRY, 1'000'000'000); // he keeps what he can hold
                   }});
    RenascenceModel model;
    // The second argument tells whether the quality is taken back as well; CanKeepTheQuality tries
    // both values.
    model.sendReborn(HERO, false);
    player.waits(1);
    EXPECT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 1);
}

TEST(Rebirth, MarksAPriceThatIsTooHigh)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 10}}, .level = 40, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_level(30);
                   }});
    player.opens(RENASCENCE_VIEW, REBIRTH, HEROES).taps("點這裡選擇").waits(.6).taps("蒼嵐").waits(1);
    // Looks the label up by its text at each call, so the second reading doesn't depend on a node
    // from before the change.
    auto priceColor = [] {
        auto price = app.scene->find([](vz::Node& node) {
            auto label = dynamic_cast<vz::Label*>(&node);
            return label && label->text() == std::to_string(PRICE);
        });
        return dynamic_cast<vz::Label&>(*price).style().color;
    };
    auto unaffordable = priceColor();
    // 10 + 500 diamonds cover the price of 200. The page stays open, so it has to notice the new
    // amount by itself.
    player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 500); }).waits(.5);
    EXPECT_NE(priceColor(), unaffordable);
}

/// The list of what comes back is slow. The player taps before it has come, also twice.
TEST(Rebirth, WaitsForTheListOfReturnedMaterials)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 45, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_level(20);
                       addWhetstone(role, 7);
                   }});
    // The delay begins only when the list of heroes is already open, so that it holds back the
    // materials and not the choice.
    player.opens(RENASCENCE_VIEW, REBIRTH, HEROES).taps("點這裡選擇").waits(1).server->delay(2);
    player.taps("蒼嵐").tapsPicture("ui/btn_yellow");
    // A list that hasn't come is not an empty one: the page must not claim yet that there is
    // nothing to return.
    EXPECT_FALSE(player.sees("還沒有可以退還的東西"));
    // A wait of 4 lets the reply that was delayed by 2 arrive before the page is left.
    player.waits(4).server->delay(0);

    player.goesBack().waits(1).opens(RENASCENCE_VIEW, ARTIFACT_REBIRTH, ARTIFACTS);
    chooseFirstItem(player);
    player.server->delay(2);
    // Both taps come before the list. They may lead to one question only, so a single 取消 must
    // leave none on the screen.
    player.tapsPicture("ui/btn_yellow").tapsPicture("ui/btn_yellow").waits(4);
    player.taps("取消").waits(1);
    EXPECT_FALSE(player.sees("會回到初始狀態")) << player.reads();

    // The player chooses another one before the list for the first one has come.
    player.changes([](server::Player& role) { addWhetstone(role, 8); });
    player.waits(3).server->delay(6);
    player.tapsPicture("ui/btn_yellow");
    chooseFirstItem(player, &firstItem(*app.scene->getTopView()));
    EXPECT_FALSE(player.waits(5).sees("會回到初始狀態")) << player.reads();
}

/// The player chooses another hero before the list for the first one has come.
TEST(Rebirth, ShowsTheMaterialsOfTheChosenHero)
{
    constexpr int64_t OTHER = 1031;
    Player player({.level = 45, .prepare = [](server::Player& role) { role.addHero(OTHER).set_level(20); }});
    RenascenceModel model;
    int lists = 0;
    vz::Owner listener;
    listener.listen(model.events, RENASCENCE_QUERY_SUCCESS, [&] { lists++; });
    player.server->delay(2);
    model.sendGetAwardInfo(HERO, true);
    player.waits(1);
    model.sendGetAwardInfo(OTHER, true);
    // The requests start at 0 and 1, so with a delay of 2 their lists come at 2 and 3. At 2.5 the
    // first one has arrived but must be dropped, because another hero has been asked for since. At
    // 3.5 the second one has been reported, which makes one event in all.
    player.waits(1.5);
    EXPECT_EQ(lists, 0);
    player.waits(1);
    EXPECT_EQ(lists, 1);
}

/// The player taps the button again while the first exchange is still on its way.
TEST(Rebirth, ExchangesTwoHeroesOnlyOnce)
{
    constexpr int64_t ONE = 1031, OTHER = 2021;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 80, .prepare = [](server::Player& role) {
                       role.addHero(ONE).set_level(60);
                       role.addHero(OTHER);
                   }});
    player.opens(RENASCENCE_VIEW, SWAP, HEROES);
    // The order matters: the first hero chosen gives his level and the second receives it. Once
    // the first place is filled, the same text leads to the place that is still empty.
    for (auto name : {"磐岳", "鐵伯"})
        player.taps("點這裡選擇").waits(1).taps(name).waits(1);
    player.server->delay(4);
    // The second tap on the button comes .5 after the confirmation, while the reply takes 4. The
    // wait of 5 lets that reply arrive before the checks, which would otherwise see the state from
    // before the exchange.
    player.tapsPicture("ui/btn_yellow").waits(1).taps("確定").waits(.5).tapsPicture("ui/btn_yellow").waits(5);
    EXPECT_EQ(player.role().hero(OTHER)->level(), 60);
    EXPECT_FALSE(player.sees("確定讓")) << player.reads();
}

TEST(Rebirth, CanKeepTheQuality)
{
    // None of the quality item is owned at first, so the amount at the end is just what the
    // rebirth returned.
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}, {ITEM_HERO_QUALITY_ENTRY, 0}},
                   .level = 40,
                   .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_level(20);
                       // One step above his usual quality, so there is one step to take back.
                       role.changeHero(HERO)->set_quality(role.hero(HERO)->quality() + 1);
                   }});
    RenascenceModel model;
    Prizes preview;
    model.listen(model.events, RENASCENCE_QUERY_SUCCESS, [&](const Prizes& prizes) { preview = prizes; });
    model.sendGetAwardInfo(HERO, true);
    player.waits(.5);
    ASSERT_FALSE(preview.empty());
    EXPECT_EQ(preview.back().refer(), ITEM_HERO_QUALITY_ENTRY); // last in the list, because this row can be hidden
    int64_t back = amountOf(preview, ITEM_HERO_QUALITY_ENTRY);
    EXPECT_GT(back, 0);

    auto quality = player.role().hero(HERO)->quality();
    // This rebirth resets the rest but leaves the quality and returns nothing for it. The next one
    // finds a hero with only his quality left to take back, and must return as much as the preview
    // promised. Both cost the full price: 1000 - 2 * 200 = 600.
    model.sendReborn(HERO, false);
    player.waits(.5);
    EXPECT_EQ(player.role().hero(HERO)->quality(), quality);
    EXPECT_EQ(player.owns(ITEM_HERO_QUALITY_ENTRY), 0);
    model.sendReborn(HERO, true);
    player.waits(.5);
    EXPECT_EQ(player.role().hero(HERO)->quality(), quality - 1);
    EXPECT_EQ(player.owns(ITEM_HERO_QUALITY_ENTRY), back);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000 - 2 * PRICE);
}

/// Stones that the player doesn't own can't be exchanged.
TEST(Rebirth, ExchangesOnlyOwnedStones)
{
    Player player({.has = {{HERO, 10}, {ITEM_REBORN_STONE, 0}}, .level = 40});
    RenascenceModel model;
    // In order: more than the 10 owned; two rows that are each affordable but make 12 together; a
    // negative and a zero amount; an item that is no hero's stone; and no choice at all.
    for (auto& stones : std::vector<std::vector<RenascenceModel::Stones>>{
             {{HERO, 11}}, {{HERO, 6}, {HERO, 6}}, {{HERO, -5}}, {{HERO, 0}}, {{ITEM_GOLD_ENTRY, 5}}, {}}) {
        model.sendExhange(stones);
        // The cases share one player, so each must leave both amounts untouched for the next.
        player.waits(.5);
        EXPECT_EQ(player.owns(HERO), 10);
        EXPECT_EQ(player.owns(ITEM_REBORN_STONE), 0);
    }
    model.sendExhange({{HERO, 4}});
    player.waits(.5);
    EXPECT_EQ(player.owns(HERO), 6);
    EXPECT_GT(player.owns(ITEM_REBORN_STONE), 0);
}

/// The reply only comes after a reconnection, with which the list is loaded again.
TEST(Rebirth, CountsAnExchangeOnlyOnce)
{
    Player player({.has = {{HERO, 77}}, .level = 40});
    player.opens(RENASCENCE_VIEW, EXCHANGE, HEROES).taps("77").waits(1).server->delay(3);
    // The exchange is sent and the connection cut while its reply is held back. The delay is then
    // lifted, so that it doesn't slow down the reconnection.
    player.taps("確定").server->cut();
    player.server->delay(0);
    player.waits(14);
    // One of 77 stones was exchanged. The list loaded after the reconnection already says 76; if
    // the reply were subtracted from it again, 75 would be shown.
    EXPECT_TRUE(player.sees("76")) << player.reads();
}

TEST(Rebirth, ExchangesAsManyStonesAsPossible)
{
    Player player({.has = {{HERO, 12345}}, .level = 40});
    player.opens(RENASCENCE_VIEW, EXCHANGE, HEROES)
        .taps("一次選好幾種")
        .taps("12,345")
        .tapsPicture("ui/btn_yellow")
        .waits(1);
    constexpr int64_t MOST = 9999; // in one exchange
    // The choice stops at the limit for one exchange, not at what is owned: 12345 - 9999 leaves
    // 2346.
    EXPECT_EQ(player.owns(HERO), 12345 - MOST);
}

/// The first grade that costs soul stones comes long after this page.
TEST(Rebirth, TellsThatOwnHeroesNeedTheirSoulStones)
{
    Player player({.level = 20});
    player.opens(RENASCENCE_VIEW, EXCHANGE, HEROES);
    EXPECT_TRUE(player.sees("進階")) << player.reads();
}

/// The page for soul stones leads to the store that sells them.
TEST(Rebirth, ShowsWhatThePlayerBoughtMeanwhile)
{
    constexpr int64_t OTHER = 1031;
    // OTHER starts at 0, so the 321 seen later can only come from the change made while the store
    // was open.
    Player player({.has = {{HERO, 10}, {OTHER, 0}, {ITEM_REBORN_STONE, 7777}}, .level = 40});
    player.opens(RENASCENCE_VIEW, EXCHANGE, HEROES).taps("兌換商店").waits(1);
    // Stands for a purchase made while the store is in front: 7777 - 2000 leaves 5777 stones. On
    // the way back the page has to read both amounts again instead of showing those it was opened
    // with.
    player.changes([](server::Player& role) {
        role.pay({{ITEM_REBORN_STONE, 2000}});
        role.add(OTHER, 321);
    });
    player.goesBack().waits(1);
    EXPECT_FALSE(player.sees("7777"));
    EXPECT_TRUE(player.sees("321")) << player.reads();
}

TEST(Rebirth, SwapsTheUpgradesOfTwoHeroes)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 40, .prepare = [](server::Player& role) {
                       // Adds the active heroes whom the player lacks, so that the model has pairs
                       // to offer. The check for those he already has prevents duplicates.
                       for (auto row : app.configUtils->getTable<table::HeroInfo>())
                           if (row.is_active() == 1 && !role.hero(row.entry()))
                               role.addHero(row.entry());
                   }});
    RenascenceModel model;
    // The pair is taken from the model's own lists, so the test holds no knowledge of which heroes
    // can be swapped.
    auto from = model.getTransformList();
    ASSERT_FALSE(from.empty());
    auto partners = model.getTransformListByHero(*from[0]);
    ASSERT_FALSE(partners.empty());
    int64_t left = from[0]->entry(), right = partners[0]->entry();
    player.changes([&](server::Player& role) {
        role.changeHero(left)->set_level(33);
        role.changeHero(left)->set_star(3);
        role.changeHero(left)->mutable_equips(0)->set_level(17);
    });
    int64_t cost = model.getTransformCost();
    model.heroTransform(left, right);
    player.waits(.5);
    // Both are read after the swap: source is the hero who gave the upgrades and target the one
    // who received them. The swap goes both ways, so source now has the level 1 of the other.
    auto &source = *player.role().hero(left), &target = *player.role().hero(right);
    EXPECT_EQ(source.level(), 1);
    EXPECT_EQ(target.level(), 33);
    EXPECT_EQ(target.star(), 3);
    EXPECT_EQ(target.equips(0).level(), 17);
    // Each keeps his own weapon, whose entry follows from his.
    EXPECT_EQ(target.equips(0).entry(), right * 10);
    EXPECT_EQ(source.equips(0).entry(), left * 10);
    // The checks above read the server's record. This one makes sure that the client's copy was
    // updated, too.
    EXPECT_EQ(app.roleModel->getHeroByHeroEntry(right)->level(), 33);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 5000 - cost);
    EXPECT_EQ(app.roleModel->getRoleStats().transfer_times(), player.role().stats().transfer_times());
}

/// Otherwise two swaps' worth of diamonds would exchange hundreds of wicks.
TEST(Rebirth, ReturnsTheWicksThatTheGrowthOfASwappedHeroHasCost)
{
    constexpr int64_t SMITH = 2021, ARCHER = 3131;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 60, .prepare = [](server::Player& role) {
                       for (int64_t entry : {SMITH, ARCHER}) {
                           role.addHero(entry);
                           role.changeHero(entry)->set_quality(3);
                       }
                       // These upgrades count as paid with the smith's wicks, and that must still
                       // hold after the archer has received them.
                       role.changeHero(SMITH)->set_grade(5);
                       role.changeHero(SMITH)->set_star(3);
                   }});
    RenascenceModel model;
    model.heroTransform(SMITH, ARCHER);
    player.waits(.5);
    player.changes([](server::Player& role) { role.changeHero(ARCHER)->set_grade(6); }); // with his own wicks
    model.sendReborn(ARCHER, false);
    player.waits(.5);
    EXPECT_EQ(player.role().hero(ARCHER)->grade(), 0);
    // The row of a grade holds the price of the step that leaves it: wicksFor(5) is the step from
    // 5 to 6, which the archer took himself, while rows 3 and 4 belong to the smith's way up to 5.
    // The smith's rows serve for both heroes here.
    auto wicksFor = [](int64_t grade) { return app.configUtils->getHeroUpgradeInfo(SMITH, grade)->amount(1); };
    EXPECT_EQ(player.owns(ARCHER), wicksFor(5));
    EXPECT_GT(player.owns(SMITH), wicksFor(3) + wicksFor(4)); // and some for the stars
}

/// The memories of a weapon go back to the hero for whose weapon they were used up, not to the one who has it now.
TEST(Rebirth, ReturnsTheMemoriesThatASwappedWeaponHasCost)
{
    // The memories of a hero are an item whose entry is this number plus his own: 500000 + 3131 =
    // 503131 for the archer.
    constexpr int64_t SMITH = 2021, ARCHER = 3131, MEMORIES = 500000;
    // Both rounds start from a swap that gave the archer a weapon awakened to level 2 by the
    // smith. In one the swap is really made; in the other only its result is written into the
    // saved state. The same memories must come back in both.
    for (bool isOldSwap : {false, true}) {
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 60, .prepare = [&](server::Player& role) {
                           for (int64_t entry : {SMITH, ARCHER}) {
                               role.addHero(entry);
                               role.changeHero(entry)->set_quality(3);
                           }
                           role.changeHero(isOldSwap ? ARCHER : SMITH)->mutable_equips(0)->set_awaken_level(2);
                           if (isOldSwap) // as it was saved when only the wicks were noted
                               (*role.state.change<save::SwappedHeroes>().mutable_heroes())[ARCHER].add_grades(SMITH);
                       }});
        if (!isOldSwap)
            RenascenceModel().heroTransform(SMITH, ARCHER);
        player.waits(.5);
        player.changes([](server::Player& role) { // the third one with his own memories
            role.changeHero(ARCHER)->mutable_equips(0)->set_awaken_level(3);
        });
        // Takes back only the latest awakening, so each call lowers the weapon by one level and
        // returns the memories of that level alone.
        auto undo = [&player] {
            player.opens(HERO_VIEW, {.hero_entry = ARCHER, .equip = std::pair(WEAPON_SLOT, 3)});
            player.taps("收回覺醒").waits(1);
            EXPECT_TRUE(player.sees("會忘記最近想起的")) << player.reads();
            player.taps("確定").waits(1).goesBack().waits(1);
        };
        // Gives the memories needed to reach a level, read from the row of the smith's weapon,
        // 2021 * 10 = 20210.
        auto costs = [](int64_t level) {
            return app.configUtils->getWeaponAwakenConfigByEntry(SMITH * 10, level)->amount(1);
        };
        // Level 3 is undone first, and it was the archer's own. The second call reaches level 2,
        // which the smith had paid for, so the memories change owner between the two calls.
        undo();
        EXPECT_EQ(player.owns(MEMORIES + ARCHER), costs(3)) << isOldSwap;
        undo();
        EXPECT_EQ(player.owns(MEMORIES + SMITH), costs(2)) << isOldSwap;
        // What he awakens anew is his own.
        player.changes([](server::Player& role) { role.changeHero(ARCHER)->mutable_equips(0)->set_awaken_level(2); });
        undo();
        EXPECT_EQ(player.owns(MEMORIES + ARCHER), costs(3) + costs(2)) << isOldSwap;
    }
}

TEST(Rebirth, ExchangesAnArtifactAndKeepsItsLevel)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 45, .prepare = [](server::Player& role) {
                       addWhetstone(role, 7).set_refine_level(2);
                   }});
    player.opens(RENASCENCE_VIEW, ARTIFACT_EXCHANGE, ARTIFACTS);
    chooseFirstItem(player); // the artifact
    // Both places show the same text while they are empty, so the second call finds the one that
    // is left.
    chooseFirstItem(player); // what it becomes
    player.tapsPicture("ui/btn_yellow").waits(1).taps("確定").waits(1.5);
    // The exchange changes the entry of the artifact in its place in the list, so it is still
    // found at index 0.
    auto& now = player.role().state.get<msg::QueryMyselfHeroRes>().artifacts(0);
    EXPECT_NE(now.entry(), WHETSTONE);
    // An artifact may only become another one of the same quality.
    EXPECT_EQ(app.configUtils->getArtifactInfo(now.entry())->quality(),
              app.configUtils->getArtifactInfo(WHETSTONE)->quality());
    EXPECT_EQ(now.level(), 7);
    EXPECT_EQ(now.refine_level(), 2);
    EXPECT_LT(player.owns(ITEM_DIAMOND_ENTRY), 5000);
}

/// Otherwise the diamonds for one exchange would exchange all the copies that were used up for the artifact, too.
TEST(Rebirth, ReturnsTheCopiesThatWereUsedUpForAnArtifact)
{
    constexpr int64_t OTHER = 25020, LEVEL = 5;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 5000}}, .level = 45, .prepare = [](server::Player& role) {
                       role.give(TYPE_ARTIFACT, WHETSTONE, 1);
                       role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(0)->set_refine_level(LEVEL);
                   }});
    // Refers to the server's own list, not to a copy, so the id for the second request and the
    // counts at the end are read from its current state.
    auto& all = player.role().state.get<msg::QueryMyselfHeroRes>().artifacts();
    RenascenceModel model;
    model.requestChangeArtifact(all[0].id(), OTHER);
    player.waits(.5);
    model.requestArtifactReborn(all[0].id());
    player.waits(.5);
    int64_t copies = 0;
    // Refining to level 5 passes through the levels 0 to 4, and each has its own number of copies
    // in the table. Their sum must come back as whetstones, although the artifact was already an
    // OTHER when it was reborn.
    for (int64_t level = 0; level < LEVEL; level++)
        copies += app.configUtils->getArtifactRefineByLevel(WHETSTONE, level)->artifact_amount();
    EXPECT_EQ(std::ranges::count(all, OTHER, &msg::ArtifactRecord::entry), 1);
    EXPECT_EQ(std::ranges::count(all, WHETSTONE, &msg::ArtifactRecord::entry), copies);
}

TEST(Rebirth, OpensThePageOfEachFunction)
{
    Player player({.level = 60});
    // The second argument is a null pointer that is never dereferenced. It only carries the type,
    // from which Panel is deduced.
    auto opensPanel = [&]<class Panel>(int64_t function, Panel*) {
        Door::open(function);
        player.waits(1);
        // Noted as a bool before going back, because the panel is looked for in the view that is
        // then closed.
        bool isThere = app.scene->getTopView()->find([](vz::Node& node) { return dynamic_cast<Panel*>(&node); });
        player.goesBack().waits(1);
        return isThere;
    };
    using namespace rebirth;
    EXPECT_TRUE(opensPanel(FUNCTION_EXCHANGE, static_cast<ExchangePanel*>(nullptr)));
    EXPECT_TRUE(opensPanel(FUNCTION_RENASCENCE, static_cast<RebornPanel*>(nullptr)));
    EXPECT_TRUE(opensPanel(FUNCTION_HERO_QUALITY, static_cast<HeroQualityPanel*>(nullptr)));
    EXPECT_TRUE(opensPanel(FUNCTION_TREASURE_RENEW, static_cast<ArtifactRebornPanel*>(nullptr)));
}

TEST(Rebirth, AsksBeforeExchangingAllWicksOfANewHero)
{
    Player player({.level = 20});
    auto heroes = app.configUtils->getTable<table::HeroInfo>();
    // Finds a hero whom the player lacks and who has an item for summoning him. The iterator
    // points into heroes, so the table is kept in a variable for the whole test.
    auto missing =
        std::ranges::find_if(heroes, [&](auto& row) { return !player.role().hero(row.entry()) && row.item(); });
    ASSERT_NE(missing, heroes.end());
    int64_t wick = missing->item();
    // Just enough to summon him, so that exchanging all of them would cost the player this chance.
    player.changes([&](server::Player& role) { role.add(wick, missing->item_num()); });
    Door::open(FUNCTION_EXCHANGE);
    player.waits(2).taps("一次選好幾種").waits(1).taps("可召喚").waits(.5).tapsPicture("ui/btn_yellow").waits(1);
    // The button may only have opened the question; the wicks must stay until it is confirmed.
    EXPECT_EQ(player.owns(wick), missing->item_num());
    player.taps("確定").waits(1);
    EXPECT_EQ(player.owns(wick), 0);
}

TEST(Rebirth, AsksBeforeDecomposingRareSpirits)
{
    constexpr int64_t COMMON = 2361002, RARE = 2323009;
    Player player({.level = 62, .prepare = [](server::Player& role) {
                       // Removes the spirits that the player may have from the start, so that the
                       // sizes below count only those given here.
                       role.state.change<msg::QueryMyselfHeroRes>().clear_element_sprite();
                       // Two common and six rare ones. The common ones stand at both ends, so a
                       // choice by position instead of rarity would be noticed: after the first
                       // round six must be left, with a rare one in front.
                       for (int64_t spirit : {COMMON, RARE, RARE, RARE, RARE, RARE, RARE, COMMON})
                           role.give(TYPE_SPRITE, spirit, 1);
                   }});
    auto& spirits = player.role().state.get<msg::QueryMyselfHeroRes>().element_sprite();
    player.opens(RENASCENCE_VIEW, ONLY_TAB, SPIRITS).taps("自動選擇").waits(.5).tapsPicture("ui/btn_yellow").waits(2);
    ASSERT_EQ(spirits.size(), 6);
    EXPECT_EQ(spirits[0].entry(), RARE);

    player.taps("點一下").waits(1).taps("自動選擇").waits(.5);
    EXPECT_TRUE(player.sees("剩下的都很珍貴")) << player.reads();
    // The automatic choice leaves rare spirits alone, so one is picked by hand through its
    // picture. That is allowed, but it needs a confirmation: the size stays 6 until then and is 5
    // afterwards.
    player.tapsPicture(displayInfo(RARE, TYPE_SPRITE).picture).waits(.5).tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_EQ(spirits.size(), 6);
    player.taps("確定").waits(1);
    EXPECT_EQ(spirits.size(), 5);
}

/// Even a common spirit is useful as long as a hero of the line-up wears none.
TEST(Rebirth, ChoosesNoSpiritThatTheLineUpNeeds)
{
    constexpr int64_t FIRST = 2371001;
    Player player({.level = 30, .prepare = [](server::Player& role) { role.give(TYPE_SPRITE, FIRST, 1); }});
    player.opens(RENASCENCE_VIEW, ONLY_TAB, SPIRITS).taps("自動選擇").waits(.5);
    EXPECT_TRUE(player.sees("剩下的都很珍貴")) << player.reads();
}

TEST(Rebirth, AsksBeforeDecomposingTrainedJewels)
{
    constexpr int64_t NEW = 2610101, TRAINED = 2610103;
    Player player({.level = 62, .prepare = [](server::Player& role) {
                       for (int64_t jewel : {NEW, TRAINED})
                           role.give(TYPE_ELEMENT_JEWEL, jewel, 1);
                   }});
    auto& jewels = player.role().state.get<msg::QueryMyselfHeroRes>().element_jewel();
    // The automatic choice takes the new jewel, which goes without a question, and leaves the
    // trained one.
    player.opens(RENASCENCE_VIEW, ONLY_TAB, JEWELS).taps("自動選擇").waits(.5).tapsPicture("ui/btn_yellow").waits(2);
    ASSERT_EQ(jewels.size(), 1);
    EXPECT_EQ(jewels[0].entry(), TRAINED);

    player.taps("點一下").waits(1);
    player.tapsPicture(displayInfo(TRAINED, TYPE_ELEMENT_JEWEL).picture)
        .waits(.5)
        .tapsPicture("ui/btn_yellow")
        .waits(1);
    // The trained jewel was chosen by hand, so it must still be there while the question waits for
    // an answer.
    EXPECT_EQ(jewels.size(), 1);
    player.taps("確定").waits(1);
    EXPECT_EQ(jewels.size(), 0);
}

/// The dialog and the chosen hero survive a reconnection.
TEST(Rebirth, KeepsTheChoiceAfterReconnecting)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 40, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_level(20);
                   }});
    player.opens(RENASCENCE_VIEW, REBIRTH, HEROES);
    player.taps("點這裡選擇").waits(1).server->cut();
    // After the first cut the list of heroes must still be open, or this tap would find no name.
    // The second cut comes when the hero is already chosen.
    player.waits(3).taps("蒼嵐").waits(1).server->cut();
    player.waits(3);
    EXPECT_FALSE(player.sees("點這裡選擇")) << player.reads();
    // The rebirth itself is tried as well, to show that the choice still works over the new
    // connection and isn't just displayed.
    player.tapsPicture("ui/btn_yellow").taps("確定").waits(2);
    EXPECT_EQ(player.role().hero(HERO)->level(), 1) << player.reads();
}
