#include "app/rules/dragonsoul.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/dragonsoul.h"
#include "app/models/dragonsoul/DragonSoulModel.h"
#include "message/dragonsoul.pb.h"
#include "player.h"
#include "screen.h"
#include "server/growth.h"
#include "table/dragonsoul.pb.h"
#include "vz/Button.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

namespace {

constexpr int64_t OIL = 212001, OLD_OIL = 212002, SCALES = 213001, SUN_ORE = 211002, PIECES = 210001,
                  TORCH_SCALE = 1001;
constexpr int SOUL_TAB = 1, CRYSTAL_TAB = 2;             // of the screen
constexpr int64_t LIFE_BONUS = 1001, CRIT_BONUS = 20001; // classes of attributes: fixed, and in percent

auto& souls(Player& player)
{
    return *player.role().state.change<msg::QueryMyselfRes>().mutable_info();
}
auto& crystals(Player& player)
{
    return *player.role().state.change<msg::QueryMyselfHeroRes>().mutable_dragon_crystal();
}

/// Of the player's first hero.
double health(Player& player)
{
    return server::attribute(player.role().state.get<msg::QueryMyselfHeroRes>().heroes(0), 1);
}

/// Taps the large button with this title; the tab of the same name is smaller.
void tapLarge(Player& player, std::string_view title)
{
    player.taps(*app.scene->find([title](vz::Node& node) {
        auto button = dynamic_cast<vz::Button*>(&node);
        return button && button->title() == title && button->size.w > 150;
    }));
}

}

/// The prize of level 34 contains exactly enough oil to awaken the first soul.
TEST(DragonSoul, AwakensTheFirstSoulWithTheFirstGift)
{
    Player player({.has = {{OIL, 65}, {OLD_OIL, 5}, {ITEM_GOLD_ENTRY, 200000}}, .level = 34});
    double before = health(player);
    player.opens(DRAGON_SOUL_VIEW, SOUL_TAB).waits(1).taps("龍首").waits(.5);
    EXPECT_TRUE(player.sees("生命+470")) << player.reads();
    for (int hole = 0; hole < 8; hole++)
        player.taps("啟動").waits(2);
    EXPECT_EQ(player.owns(OIL), 25);
    EXPECT_GT(health(player), before);
    player.taps("喚醒").waits(3);
    EXPECT_EQ(souls(player)[0].dragon_soul_level(), 1);
    EXPECT_EQ(player.owns(OIL), 0);
    EXPECT_EQ(player.owns(OLD_OIL), 0);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 0);

    // Without oil nothing changes, and the level is saved.
    player.taps("啟動").waits(1);
    player.goesBack()
        .restartsServer(5)
        .restartsGame()
        .signsIn()
        .opens(DRAGON_SOUL_VIEW, SOUL_TAB)
        .waits(1)
        .taps("龍首");
    EXPECT_EQ(souls(player)[0].dragon_soul_level(), 1);
    EXPECT_TRUE(player.sees("生命+670")) << player.reads();
}

TEST(DragonSoul, UsesOilThatWasJustCombined)
{
    constexpr int64_t MOON_ORE = 211001;
    for (int64_t owned : {0, 1}) {
        Player player({.has = {{MOON_ORE, 4 * (5 - owned)}}, .level = 34});
        if (owned)
            player.changes([&](server::Player& role) { role.add(OIL, owned); });
        player.opens(DRAGON_SOUL_VIEW, SOUL_TAB).waits(1).taps("龍首").waits(.5);
        player.taps(fmt::format("{}/5", owned)).waits(1).taps("合成").waits(1).taps("啟動").waits(2);
        EXPECT_EQ(player.owns(OIL), 0) << player.reads();
        EXPECT_EQ(player.owns(MOON_ORE), 0);
    }
}

/// The player looks at another soul before the reply comes.
TEST(DragonSoul, ShowsWhichSoulHasAwoken)
{
    Player player({.has = {{OIL, 65}, {OLD_OIL, 5}, {ITEM_GOLD_ENTRY, 200000}}, .level = 34});
    for (auto& hole : *souls(player)[0].mutable_hole_info())
        hole.set_item_id(OIL);
    player.opens(DRAGON_SOUL_VIEW, SOUL_TAB).waits(1).taps("龍首").waits(.5);
    player.server->delay(1);
    player.taps("喚醒").waits(.1).taps("龍爪");
    player.waitsFor([&] { return player.sees("覺醒！"); });
    EXPECT_TRUE(player.sees("龍首覺醒！")) << player.reads();
}

/// Requests that the screen wouldn't send must be refused.
TEST(DragonSoul, RefusesStepsInTheWrongOrder)
{
    Player player({.has = {{OIL, 5000}, {OLD_OIL, 500}, {ITEM_GOLD_ENTRY, 100000000}}, .level = 34});
    auto send = [&](auto request) {
        app.sockets->send(SOCKET_GAME, request, {});
        player.waits(.5);
    };
    auto fill = [&](int64_t soul, int64_t hole) {
        msg::DragonSoulSetReq request;
        request.set_entry(soul);
        request.set_pos(hole);
        send(request);
    };
    auto awaken = [&](int64_t soul) {
        msg::DragonSoulUpgradeReq request;
        request.set_entry(soul);
        send(request);
    };
    fill(1, 1); // skips a slot
    fill(5, 0);
    fill(1, -1);
    awaken(1); // with empty slots
    awaken(0);
    EXPECT_EQ(player.owns(OIL), 5000);
    fill(1, 0);
    fill(1, 0); // a repeated request, because the reply may have been lost
    EXPECT_EQ(player.owns(OIL), 4995);
    // Awakening to the fifth level requires a higher player level.
    player.changes([](server::Player& role) {
        auto& soul = *role.state.change<msg::QueryMyselfRes>().mutable_info(1);
        soul.set_dragon_soul_level(4);
        for (auto& hole : *soul.mutable_hole_info())
            hole.set_item_id(OIL);
    });
    awaken(2);
    EXPECT_EQ(souls(player)[1].dragon_soul_level(), 4);
}

TEST(DragonCrystal, CanBeInsertedUpgradedAndRemoved)
{
    Player player(
        {.has = {{PIECES, 40}, {SCALES, 1000}, {SUN_ORE, 100}, {ITEM_GOLD_ENTRY, 300000}, {ITEM_DIAMOND_ENTRY, 500}},
         .level = 60,
         .prepare = [](server::Player& role) { role.give(TYPE_DRAGON_CRYSTAL, TORCH_SCALE, 2); }});
    double before = health(player);
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).waits(1);
    EXPECT_TRUE(player.sees("收集更多龍晶")) << player.reads();
    constexpr float SLOT = 48; // size of a slot for a crystal
    player.taps(
        *app.scene->find([](vz::Node& node) { return dynamic_cast<vz::Button*>(&node) && node.size.w == SLOT; }));
    player.waits(.5).taps("放入").waits(1);
    ASSERT_EQ(crystals(player)[0].position() + crystals(player)[1].position(), 1);
    auto inserted = [&]() -> auto&
    {
        return *std::ranges::find(crystals(player), 1, &msg::DragonCrystalRecord::position);
    };
    double withCrystal = health(player);
    EXPECT_GT(withCrystal, before);

    // Upgrades the level once, then fills the star's progress bar and pays for the star.
    player.taps("升級").waits(.5);
    tapLarge(player, "升級");
    player.waits(2);
    EXPECT_EQ(inserted().level(), 2);
    EXPECT_LT(player.owns(SUN_ORE), 100);
    EXPECT_GT(health(player), withCrystal);
    player.changes([&](server::Player&) { inserted().set_level(5); }).taps("升星").waits(.5);
    player.taps("餵").waits(2).taps("餵").waits(2);
    EXPECT_EQ(inserted().star_exp(), 300);
    tapLarge(player, "升星");
    player.waits(4);
    EXPECT_EQ(inserted().star_level(), 1);
    player.taps("龍晶升星").waits(1); // closes the animation

    player.taps("屬性").waits(.5).taps("卸下").waits(1);
    EXPECT_EQ(health(player), before);
}

TEST(DragonCrystal, OpensTheStoreWhenThePlayerHasNone)
{
    Player player({.level = 60});
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).waits(1).taps("去尋找").waits(1);
    EXPECT_TRUE(player.sees("炬龍鱗碎片")) << player.reads();
}

TEST(DragonCrystal, OffersToMakeTheFirstOneOfThePiecesThatThePlayerHas)
{
    Player player({.has = {{PIECES, 40}}, .level = 60});
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).waits(1).taps("去尋找").waits(1);
    EXPECT_TRUE(player.sees("合成")) << player.reads();
}

/// The other food is also needed for stars.
TEST(DragonCrystal, FeedsNothingElseWhenTheOreIsUsedUp)
{
    Player player({.has = {{SUN_ORE, 12}, {SCALES, 500}}, .level = 60, .prepare = [](server::Player& role) {
                       role.give(TYPE_DRAGON_CRYSTAL, TORCH_SCALE, 1);
                       role.state.change<msg::QueryMyselfHeroRes>().mutable_dragon_crystal(0)->set_position(1);
                   }});
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).waits(1).taps("升級").waits(.5);
    for (int64_t left : {2, 0, 0}) {
        tapLarge(player, "升級");
        EXPECT_EQ(player.waits(2).owns(SUN_ORE), left);
    }
    EXPECT_EQ(player.owns(SCALES), 500);
}

/// The food is given up to ten times at once.
TEST(DragonCrystal, TakesTheFoodThatItsCardNames)
{
    Player player({.has = {{SCALES, 500}}, .level = 80, .prepare = [](server::Player& role) {
                       role.give(TYPE_DRAGON_CRYSTAL, TORCH_SCALE, 1);
                       auto& crystal = *role.state.change<msg::QueryMyselfHeroRes>().mutable_dragon_crystal(0);
                       crystal.set_position(1);
                       crystal.set_level(60);
                       crystal.set_star_level(5);
                   }});
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).waits(1).taps("升星").waits(.5);
    for (auto [price, left] : {std::pair("500/420", 80), {"80/42", 38}}) {
        EXPECT_TRUE(player.sees(price)) << player.reads();
        player.taps("餵").waits(2);
        EXPECT_EQ(player.owns(SCALES), left);
    }
    EXPECT_TRUE(player.sees("38/42")) << player.reads();
    player.changes([](server::Player& role) { role.add(SCALES, 100); }).waits(1);
    EXPECT_TRUE(player.sees("138/126")) << player.reads();
}

/// The player may get what is missing from a dialog above the card.
TEST(DragonCrystal, SellsAStarAsSoonAsThePlayerCanPay)
{
    constexpr int STARS = 1;
    Player player({.has = {{SCALES, 9000}, {ITEM_GOLD_ENTRY, 0}}, .level = 80, .prepare = [](server::Player& role) {
                       role.give(TYPE_DRAGON_CRYSTAL, TORCH_SCALE, 1);
                       auto& crystal = *role.state.change<msg::QueryMyselfHeroRes>().mutable_dragon_crystal(0);
                       crystal.set_position(1);
                       crystal.set_level(60);
                       crystal.set_star_level(STARS);
                       crystal.set_star_exp(99999);
                   }});
    player.changes([](server::Player& role) {
        auto star = app.configUtils->getDragonCrystalStarUpInfoByEntry(TORCH_SCALE, STARS);
        role.add(star->star_up_item_id(2), star->star_up_item_num(2));
    });
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).waits(1).taps("升星").waits(.5);
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 99'000'000); }).waits(1);
    tapLarge(player, "升星");
    player.waits(1);
    EXPECT_EQ(crystals(player)[0].star_level(), STARS + 1) << player.reads();
}

/// Gold is no part of the price of feeding.
TEST(DragonCrystal, IsFedAlsoWhenGoldComesDuringTheTap)
{
    Player player({.has = {{SCALES, 500}}, .level = 80, .prepare = [](server::Player& role) {
                       role.give(TYPE_DRAGON_CRYSTAL, TORCH_SCALE, 1);
                       role.state.change<msg::QueryMyselfHeroRes>().mutable_dragon_crystal(0)->set_position(1);
                   }});
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).waits(1).taps("升星").waits(.5);
    auto button = screen::topmost(screen::shows("餵"));
    auto at = button->onScreen(button->center());
    vz::Stage::get().touch(vz::Touch::Began, at);
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 1); }).waits(.2);
    vz::Stage::get().touch(vz::Touch::Ended, at);
    player.waits(1);
    EXPECT_LT(player.owns(SCALES), 500);
}

TEST(DragonCrystal, ReturnsTheWholeLastFeedingWhenDestroyed)
{
    Player player({.has = {{SCALES, 100000}, {ITEM_DIAMOND_ENTRY, 9000}},
                   .level = 100,
                   .prepare = [](server::Player& role) { role.give(TYPE_DRAGON_CRYSTAL, TORCH_SCALE, 2); }});
    player.changes([&](server::Player&) {
        for (int each : {0, 1})
            crystals(player)[each].set_star_level(6);
    });
    auto destroy = [&](int64_t id) {
        int64_t before = player.owns(SCALES);
        msg::DragonCrystalDestroyReq request;
        request.set_id(id);
        app.sockets->send(SOCKET_GAME, request, {});
        player.waits(1);
        return player.owns(SCALES) - before;
    };
    int64_t unfed = crystals(player)[0].id(), fed = crystals(player)[1].id(), before = player.owns(SCALES);
    for (int i = 0; i < 7; i++) {
        msg::DragonCrystalStarUpReq request;
        request.set_id(fed);
        app.sockets->send(SOCKET_GAME, request, {});
        player.waits(.5);
    }
    int64_t spent = before - player.owns(SCALES);
    EXPECT_GT(spent, 0);
    EXPECT_EQ(destroy(fed), destroy(unfed) + spent);
}

TEST(DragonCrystal, UnlocksSlotsByLevel)
{
    Player player;
    struct Case
    {
        int64_t level, open, next;
    };
    for (auto [level, open, next] : {Case{1, 1, 45}, {44, 1, 45}, {45, 2, 55}, {74, 4, 75}, {75, 5, 0}, {100, 5, 0}}) {
        auto holes = crystalHoles(level);
        EXPECT_EQ(holes.open, open) << level;
        EXPECT_EQ(holes.nextLevel, next) << level;
    }
    auto reach = [](int64_t level) { return [level](server::Player& role) { role.changeInfo().set_level(level); }; };
    player.changes(reach(50)).opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB);
    EXPECT_TRUE(player.sees("團長55級開啟"));
    player.changes(reach(60)).waits(1);
    EXPECT_TRUE(player.sees("團長65級開啟")) << player.reads();
}

TEST(DragonCrystal, SaysThatLockedSlotsNeedAHigherLevel)
{
    Player player({.level = 60});
    player.opens(DRAGON_SOUL_VIEW, CRYSTAL_TAB).tapsPicture("ui/func_lock").waits(.5);
    EXPECT_TRUE(player.sees("等級再高一點")) << player.reads();
}

TEST(DragonCrystal, LimitsExperienceByThePlayersLevel)
{
    Player player;
    msg::DragonCrystalRecord crystal;
    crystal.set_entry(TORCH_SCALE);
    crystal.set_level(1);
    int64_t all = experienceRoom(crystal, 58);
    addExperience(crystal, all - 1);
    EXPECT_EQ(crystal.level(), 14);
    EXPECT_EQ(experienceRoom(crystal, 58), 1);
    addExperience(crystal, 1);
    EXPECT_EQ(crystal.level(), 15);
    EXPECT_EQ(crystal.level_exp(), 0);
    EXPECT_EQ(experienceRoom(crystal, 58), 0);
    EXPECT_GT(experienceRoom(crystal, 100), 0);
}

TEST(DragonSoul, FormatsAndSumsAttributes)
{
    Player player;
    auto format = [](int64_t kind, double value) {
        auto [name, number, unit] = DragonSoulModel::getShowStr(kind, value);
        return number + unit;
    };
    EXPECT_EQ(format(LIFE_BONUS, 469.2), "470");
    EXPECT_EQ(format(CRIT_BONUS, .005), "0.5%");
    EXPECT_EQ(format(CRIT_BONUS, .1), "10.0%");

    // Awakening adds the slots' bonuses to the soul and raises them. Percentages stay the same.
    msg::DragonSoulRecord soul;
    soul.set_entry(1);
    soul.set_dragon_soul_level(3);
    for (int pos : {0, 6}) {
        auto& hole = *soul.add_hole_info();
        hole.set_pos(pos);
        hole.set_item_id(OIL);
    }
    auto with = bonusesOf(soul);
    soul.clear_hole_info();
    auto without = bonusesOf(soul);
    EXPECT_NEAR(with[LIFE_BONUS] - without[LIFE_BONUS], 1400 * 1.3, 1e-6);
    EXPECT_NEAR(with[CRIT_BONUS] - without[CRIT_BONUS], .01, 1e-9);
}
