#include "app/config/ConfigUtils.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/relic.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/rules/equipment.h"
#include "app/rules/training.h"
#include "app/views/heroes/HeroArtifactPanel.h"
#include "app/views/heroes/HeroEquipPanel.h"
#include "labels.h"
#include "player.h"
#include "screen.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "tap_twice.h"
#include "vz/Text.h"
#include "vz/zip.h"
#include <gmock/gmock.h>

using heroes::HeroArtifactPanel, heroes::HeroEquipPanel;

static constexpr int64_t HERO = 3011; // the player's first one

/// Tabs of the hero screen.
enum HeroTab : int { TALENT = 3, STARS, BREAKTHROUGH, BONDS, GUARDIANS };
// Tabs of his weapon and of his first artifact
static constexpr std::pair<int, int> WEAPON_LEVELS{WEAPON_SLOT, HeroEquipPanel::Strengthen};
static constexpr std::pair<int, int> ARTIFACT_CHOICE{0, HeroArtifactPanel::Wear};
static constexpr std::pair<int, int> ARTIFACT_LEVELS{0, HeroArtifactPanel::Strengthen};
static constexpr std::pair<int, int> ARTIFACT_REFINING{0, HeroArtifactPanel::Refine};

/// Upgrades cost what the screen shows.
TEST(HeroView, ChargesUpgrades)
{
    constexpr int64_t POTION = 102, ADVANCE = 20;
    Player player({.has = {{ITEM_GOLD_ENTRY, 1'000'000}, {POTION, 30}},
                   .level = 40,
                   .prepare = [](server::Player& role) { role.changeHero(HERO)->set_level(30); }});
    auto level = [&] { return player.role().hero(HERO)->level(); };
    player.opens(HERO_VIEW, {.hero_entry = HERO}).taps("升級").waits(1);
    EXPECT_LT(player.owns(POTION), 30);
    auto before = level();
    for (int i = 0; i < 40 && player.owns(POTION) > 0; i++)
        player.taps("升級").waits(.5);
    EXPECT_GE(level(), before);

    // Without materials the game shows where to get them. With them the grade rises.
    player.taps("進階").waits(1);
    auto grade = player.role().hero(HERO)->grade();
    auto tapLast = [&](const char* title) {
        player.taps(*app.scene->find([&](vz::Node& node) {
            auto button = dynamic_cast<vz::Button*>(&node);
            return button && button->size.w > 180 && button->title() == title;
        }));
    };
    tapLast("進階");
    player.waits(1);
    EXPECT_EQ(player.role().hero(HERO)->grade(), grade);
    EXPECT_TRUE(player.sees("取得方式") && player.sees("進階石")) << player.reads();
    player.goesBack().changes([&](server::Player& role) {
        role.add(ADVANCE, 5000);
        role.add(HERO, 500);
    });
    player.waits(.5);
    tapLast("進階");
    player.waits(1);
    EXPECT_EQ(player.role().hero(HERO)->grade(), grade + 1);
}

/// A disabled button says what is missing.
TEST(HeroView, SaysWhyAnUpgradeIsNotPossible)
{
    struct
    {
        int tab;
        const char *button, *answer;
    } constexpr REFUSALS[] = {
        {STARS, "全部放入", "取得方式"}, // sources of the first missing material
        {BONDS, "加深", "先找到當歸"},
        {GUARDIANS, "啟動", "要先做到：帶著合適的神器"},
    };
    for (auto& [tab, button, answer] : REFUSALS) {
        Player player({.has = {{ITEM_GOLD_ENTRY, 9}}, .level = 60});
        player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = tab}).waits(1);
        auto grey = app.scene->getTopView()->find([&, title = std::string_view(button)](vz::Node& node) {
            auto found = dynamic_cast<vz::Button*>(&node);
            return found && found->gray && found->title() == title;
        });
        ASSERT_TRUE(grey) << button;
        player.taps(*grey).waits(.5);
        EXPECT_TRUE(player.sees(answer)) << button << "\n" << player.reads();
    }
}

/// The page lists only the highest quality that the weapon has reached.
TEST(HeroView, ActivatesTheGoalsOfLowerQualitiesToo)
{
    constexpr int64_t PURPLE = 2, ORANGE = 3;
    Player player({.level = 80,
                   .prepare = [](server::Player& role) { role.changeHero(HERO)->mutable_equips(0)->set_quality(50); }});
    app.roleModel->ActiveFriendshipReq(HERO, ORANGE);
    player.waits(1);
    EXPECT_EQ(player.role().hero(HERO)->friendship(), 1 << PURPLE | 1 << ORANGE);

    // In an older world the higher one was activated alone.
    player.changes([](server::Player& role) { role.changeHero(HERO)->set_friendship(1 << ORANGE); });
    player.restartsGame().signsIn();
    EXPECT_EQ(player.role().hero(HERO)->friendship(), 1 << PURPLE | 1 << ORANGE);
}

/// The hero joins while the player looks at his page.
TEST(HeroView, UpgradesAHeroWhoHasJustJoined)
{
    constexpr int64_t NEWCOMER = 1031, POTION = 102;
    Player player({.has = {{POTION, 30}}, .level = 60});
    player.opens(HERO_VIEW, {.hero_entry = NEWCOMER}).changes([](server::Player& role) { role.addHero(NEWCOMER); });
    player.waits(1).taps("升級").waits(1);
    EXPECT_GT(player.role().hero(NEWCOMER)->level(), 1);
}

TEST(HeroView, SellsPotionsForGold)
{
    constexpr int64_t POTION = 102;
    Player player({.has = {{ITEM_GOLD_ENTRY, 250}, {POTION, 3}}, .level = 40});
    app.roleModel->buyItem(POTION, 1);
    player.waits(1);
    EXPECT_EQ(player.owns(POTION), 4) << player.reads();
    EXPECT_LT(player.owns(ITEM_GOLD_ENTRY), 250);
}

TEST(HeroView, UpgradesEquipmentUpToTheMaximum)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 10'000'000}}, .level = 20});
    player.opens(HERO_VIEW, {.equip = WEAPON_LEVELS}).waits(1);
    auto equip = [&] { return player.role().hero(HERO)->equips(0).level(); };
    auto gold = player.owns(ITEM_GOLD_ENTRY);
    player.taps("一鍵強化").waits(1);
    EXPECT_EQ(equip(), 40) << "one tap upgrades it to the maximum";
    EXPECT_LT(player.owns(ITEM_GOLD_ENTRY), gold);
    gold = player.owns(ITEM_GOLD_ENTRY);
    player.taps("一鍵強化").waits(1);
    EXPECT_EQ(equip(), 40);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), gold);
}

/// Upgrading all pieces at once tells before what it costs, and then how many levels that were, also without a lucky
/// one.
TEST(HeroView, CountsTheLevelsOfAllPieces)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 10'000'000}}, .level = 20, .prepare = [](server::Player& role) {
                       for (auto& equip : *role.changeHero(HERO)->mutable_equips())
                           equip.set_level(39);
                   }});
    auto before = player.opens(HERO_VIEW, {.equip = WEAPON_LEVELS}).waits(1).reads();
    player.taps("一鍵強化").waits(.5);
    EXPECT_TRUE(player.sees("強化4次，共升4級")) << player.reads();
    EXPECT_THAT(before, testing::HasSubstr(vz::formatThousands(10'000'000 - player.owns(ITEM_GOLD_ENTRY))));
}

/// The dot on the button appears when the gold brings all pieces to the next mastery.
TEST(HeroView, SpreadsTheGoldOverAllPieces)
{
    constexpr int MASTERY = 10;
    Player player({.level = 20});
    player.changes([](server::Player& role) {
        int64_t price = 0;
        for (int level = 1; level <= MASTERY; level++)
            price += app.configUtils->getEquipLevelUpCost(0, level)->cost_value();
        role.add(ITEM_GOLD_ENTRY, 4 * price - role.amount(ITEM_GOLD_ENTRY));
    });
    player.opens(HERO_VIEW, {.equip = WEAPON_LEVELS}).waits(1).taps("一鍵強化").waits(1);
    for (auto& equip : player.role().hero(HERO)->equips())
        EXPECT_GE(equip.level(), MASTERY) << equip.position();
}

/// Training stops at the maximum for the hero's level, and client and server have the same result.
TEST(HeroView, TrainsTalentsUpToTheMaximum)
{
    constexpr int64_t STONE = 60001; // for training
    Player player({.has = {{STONE, 3000}}, .level = 46, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_level(30);
                   }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = TALENT}).taps("連續培養").waits(200);
    auto& talent = player.role().hero(HERO)->talent_info();
    ASSERT_EQ(talent.attr().attrs_size(), 3);
    EXPECT_EQ(talent.attr().attrs(0).value(), 568);
    EXPECT_GE(talent.talent_skill_level(), 1);
    auto& clientTalent = app.roleModel->getHeroByHeroEntry(HERO)->record.talent_info();
    EXPECT_EQ(clientTalent.SerializeAsString(), talent.SerializeAsString());
}

TEST(HeroView, PaysNoTrainingBeyondTheMaximum)
{
    constexpr int64_t STONE = 60001; // for training
    Player player({.has = {{STONE, 300}}, .level = 46, .prepare = [](server::Player& role) {
                       auto& hero = *role.changeHero(HERO);
                       hero.set_level(30);
                       auto most = trainingCeiling(tables().getHeroInfoByEntry(HERO)->vocation_id(), 30);
                       for (auto [kind, value] : vz::zip(most->attr_class(), most->attr_value())) {
                           auto& attribute = *hero.mutable_talent_info()->mutable_attr()->add_attrs();
                           attribute.set_type(kind);
                           attribute.set_value(value);
                       }
                       auto& first = *hero.mutable_talent_info()->mutable_attr()->mutable_attrs(0);
                       first.set_value(first.value() - 1);
                   }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = TALENT}).taps("連續培養").waits(10);
    EXPECT_EQ(player.role().hero(HERO)->talent_info().attr().attrs(0).value(), 568);
    EXPECT_EQ(player.owns(STONE), 297) << "one training is enough";
}

/// A player who stops at once hasn't paid for ten trainings.
TEST(HeroView, StopsTrainingForDiamondsInTime)
{
    constexpr int64_t STONE = 60001, DIAMONDS = 1000, PRICE = 15;
    Player player({.has = {{STONE, 300}, {ITEM_DIAMOND_ENTRY, DIAMONDS}}, .level = 46});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = TALENT});
    tapFirst(player, std::to_string(PRICE)).taps("連續培養").taps("停止").waits(2);
    int64_t spent = DIAMONDS - player.owns(ITEM_DIAMOND_ENTRY);
    EXPECT_GE(spent, PRICE);
    EXPECT_LT(spent, 10 * PRICE);
}

/// The result of a training is kept, even if the player leaves before the reply.
TEST(HeroView, KeepsATrainingWhenThePlayerLeavesAtOnce)
{
    constexpr int64_t STONE = 60001; // for training
    Player player({.has = {{STONE, 30}}, .level = 46, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_level(30);
                   }});
    auto trained = [&] {
        int64_t sum = 0;
        for (auto& attribute : player.role().hero(HERO)->talent_info().attr().attrs())
            sum += attribute.value();
        return sum;
    };
    auto before = trained();
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = TALENT});
    player.server->delay(1);
    player.tapsPicture("ui/btn_blue").goesBack().waits(5);
    EXPECT_LT(player.owns(STONE), 30);
    EXPECT_GT(trained(), before);
    EXPECT_EQ(app.roleModel->getHeroByHeroEntry(HERO)->record.talent_info().SerializeAsString(),
              player.role().hero(HERO)->talent_info().SerializeAsString());
}

/// The player goes on training while the first result is still being confirmed.
TEST(HeroView, KeepsAllTrainingsOnASlowConnection)
{
    constexpr int64_t STONE = 60001; // for training
    Player player({.has = {{STONE, 30}}, .level = 46, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_level(30);
                   }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = TALENT}).server->delay(2);
    for (int i = 0; i < 5; i++)
        player.tapsPicture("ui/btn_blue").waits(.6);
    player.waits(8);
    EXPECT_LT(player.owns(STONE), 30);
    EXPECT_TRUE(player.role().state.get<save::Training>().heroes().empty());
}

/// Somebody taps as fast as he can. Replies change the screen under his finger, or come much later.
TEST(HeroView, CountsEachTap)
{
    constexpr int64_t STONE = 60001, STONES = 900;
    constexpr int TAPS = 8;
    auto tapFast = [](Player& player, std::string_view title) {
        auto& button = *screen::button(title);
        auto at = button.onScreen(button.center());
        for (int i = 0; i < 2 * TAPS; i++) {
            vz::Stage::get().touch(i % 2 ? vz::Touch::Ended : vz::Touch::Began, at);
            player.waits(.07);
        }
        player.waits(4);
    };
    for (double delay : {.05, .8}) {
        SCOPED_TRACE(delay);
        Player player({.has = {{STONE, STONES}}, .level = 46, .prepare = [](server::Player& role) {
                           role.changeHero(HERO)->set_level(40);
                       }});
        player.server->delay(delay);
        player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = TALENT}).waits(2);
        tapFast(player, "培養");
        EXPECT_EQ(player.owns(STONE), STONES - 3 * TAPS);

        auto level = [&] { return player.role().hero(HERO)->equips(0).level(); };
        auto before = level();
        player.goesBack().waits(3).opens(HERO_VIEW, {.hero_entry = HERO, .equip = WEAPON_LEVELS}).waits(2);
        tapFast(player, "強化");
        EXPECT_EQ(level(), before + TAPS);
    }
}

/// The first tap already takes all levels that are possible.
TEST(HeroView, StrengthensAllWithoutAComplaintAboutASecondTap)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 9'000'000}}, .level = 46});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .equip = WEAPON_LEVELS}).waits(2);
    tapTwice(player, "一鍵強化", .8, .5);
    EXPECT_GT(player.role().hero(HERO)->equips(0).level(), 46);
    EXPECT_FALSE(player.sees("等級還不夠")) << player.reads();
}

TEST(HeroView, BreaksThroughAfterAtMostTenTries)
{
    constexpr int64_t WEDGE = 700;
    Player player({.has = {{WEDGE, 40}}, .level = 46});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = BREAKTHROUGH});
    for (int i = 0; i < 10; i++)
        player.tapsPicture("ui/btn_yellow").waits(3);
    EXPECT_GE(player.role().hero(HERO)->advance_level(), 1) << "at most ten tries are necessary";
    EXPECT_LE(player.owns(WEDGE), 12);
}

TEST(HeroView, EquipsAndUpgradesArtifacts)
{
    constexpr int64_t STONE = 25010, FOOD = 23990;
    Player player({.has = {{ITEM_GOLD_ENTRY, 1'000'000}}, .level = 46, .prepare = [](server::Player& role) {
                       role.give(TYPE_ARTIFACT, STONE, 1);
                       role.give(TYPE_ARTIFACT, FOOD, 5);
                   }});
    auto& owned = player.role().state.get<msg::QueryMyselfHeroRes>().artifacts();
    player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = ARTIFACT_CHOICE}).taps("選擇神器").waits(1);
    player.tapsPicture("ui/btn_small").waits(2);
    EXPECT_EQ(owned[0].hero_entry(), HERO);
    player.taps("強化").waits(1).taps("自動放入").waits(1).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_GE(owned[0].level(), 1);
    EXPECT_LT(owned.size(), 6) << "the used artifacts must be gone";
    EXPECT_LT(player.owns(ITEM_GOLD_ENTRY), 1'000'000);
}

/// The artifact has experience for further levels, which a higher player level has just allowed. It still needs one
/// material to rise.
TEST(HeroView, FindsMaterialForAnArtifactWithExperienceLeftOver)
{
    constexpr int64_t STONE = 25010, FOOD = 23990;
    Player player({.has = {{ITEM_GOLD_ENTRY, 1'000'000}}, .level = 46, .prepare = [](server::Player& role) {
                       role.give(TYPE_ARTIFACT, STONE, 1);
                       role.give(TYPE_ARTIFACT, FOOD, 3);
                       auto& worn = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(0);
                       worn.set_hero_entry(HERO);
                       worn.set_exp(10'000);
                   }});
    auto& owned = player.role().state.get<msg::QueryMyselfHeroRes>().artifacts();
    player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = ARTIFACT_LEVELS}).waits(1);
    player.taps("自動放入").waits(1).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_GE(owned[0].level(), 1);
    EXPECT_EQ(owned.size(), 3) << "one is enough";
}

/// The trained artifact would be lost, and would also cost more gold than the player has.
TEST(HeroView, ChoosesPlainArtifactsAsMaterialBeforeTrainedOnes)
{
    constexpr int64_t STONE = 25020, TRAINED = 23000, PLAIN = 23010;
    Player player({.has = {{ITEM_GOLD_ENTRY, 100'000}}, .level = 60, .prepare = [](server::Player& role) {
                       role.give(TYPE_ARTIFACT, STONE, 1);
                       role.give(TYPE_ARTIFACT, TRAINED, 1);
                       role.give(TYPE_ARTIFACT, PLAIN, 8);
                       auto& all = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts();
                       all[0].set_hero_entry(HERO);
                       all[1].set_level(25);
                   }});
    auto& owned = player.role().state.get<msg::QueryMyselfHeroRes>().artifacts();
    auto& hero = *app.roleModel->getHeroModeByEntry(HERO);
    hero.calRedPot();
    EXPECT_TRUE(hero.getHeroEquipRedPot(HERO_ARTIFACT_STRONG_RED_POT, 1));
    player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = ARTIFACT_LEVELS}).waits(1);
    player.taps("自動放入").waits(1).tapsPicture("ui/btn_yellow").waits(1).taps("確定").waits(2);
    EXPECT_GE(owned[0].level(), 1);
    EXPECT_EQ(owned[1].entry(), TRAINED);
}

/// Refining an artifact never brings double progress, so the notice mustn't speak of luck.
TEST(HeroView, AnnouncesARefinedArtifact)
{
    constexpr int64_t STONE = 25010;
    Player player({.has = {{REFINE_ITEM_ENTRY, 1000}}, .level = 60, .prepare = [](server::Player& role) {
                       role.give(TYPE_ARTIFACT, STONE, 1);
                       role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(0)->set_hero_entry(HERO);
                   }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = ARTIFACT_REFINING}).taps("精煉");
    EXPECT_TRUE(player.sees("神器精煉")) << player.reads();
}

/// A breakthrough uses the copy with the fewest upgrades. It asks before using an upgraded one, and returns its gems.
TEST(HeroView, SparesUpgradedArtifactsInABreakthrough)
{
    constexpr int64_t STONE = 25010, GEM = 40105;
    Player player({.has = {{ITEM_GOLD_ENTRY, 9'000'000}, {REFINE_ITEM_ENTRY, 1000}},
                   .level = 60,
                   .prepare = [](server::Player& role) {
                       role.give(TYPE_ARTIFACT, STONE, 3);
                       auto& all = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts();
                       auto &worn = all[0], &trained = all[1];
                       worn.set_hero_entry(HERO);
                       worn.set_refine_level(1);
                       worn.set_refine_part(setting("ARTIFACT_REFINE_MICRO_NUM"));
                       trained.set_level(40);
                       trained.mutable_gemstone()->Resize(5, 0);
                       trained.set_gemstone(0, GEM);
                   }});
    auto& owned = player.role().state.get<msg::QueryMyselfHeroRes>().artifacts();
    auto isLeft = [&](int64_t level) { return std::ranges::count(owned, level, &msg::ArtifactRecord::level) > 0; };
    player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = ARTIFACT_REFINING}).taps("突破").waits(2);
    EXPECT_EQ(owned[0].refine_level(), 2);
    ASSERT_EQ(owned.size(), 2);
    EXPECT_TRUE(isLeft(40));

    player.changes([](server::Player& role) {
        role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(0)->set_refine_part(
            setting("ARTIFACT_REFINE_MICRO_NUM"));
    });
    player.waits(1).taps("突破").waits(1);
    EXPECT_TRUE(player.sees("練出來的等級")) << player.reads();
    EXPECT_EQ(owned.size(), 2);
    player.taps("確定").waits(2);
    EXPECT_EQ(owned.size(), 1);
    EXPECT_EQ(player.owns(GEM), 1);
}

/// A breakthrough also spares the copy on which polish has been used, and asks before it uses that one.
TEST(HeroView, SparesPolishedArtifactsInABreakthrough)
{
    constexpr int64_t STONE = 25010;
    auto polish = [](server::Player& role) {
        auto& worn = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(0);
        worn.set_hero_entry(HERO);
        worn.set_refine_part(setting("ARTIFACT_REFINE_MICRO_NUM"));
    };
    Player player({.has = {{ITEM_GOLD_ENTRY, 9'000'000}, {REFINE_ITEM_ENTRY, 1000}},
                   .level = 60,
                   .prepare = [&](server::Player& role) {
                       role.give(TYPE_ARTIFACT, STONE, 3);
                       auto& all = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts();
                       all[0].set_refine_level(1);
                       all[1].set_refine_part(5);
                       polish(role);
                   }});
    auto& owned = player.role().state.get<msg::QueryMyselfHeroRes>().artifacts();
    player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = ARTIFACT_REFINING}).taps("突破").waits(2);
    ASSERT_EQ(owned.size(), 2);
    EXPECT_EQ(owned[1].refine_part(), 5);
    player.changes(polish).waits(1).taps("突破").waits(1);
    EXPECT_EQ(owned.size(), 2) << "it asks first";
}

TEST(HeroView, LinksToTheSourceOfArtifacts)
{
    Player player({.level = 46});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = ARTIFACT_CHOICE}).taps("去奪寶").waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), ROB_HOLY_EQUIP_VIEW.name);
    EXPECT_TRUE(player.sees("舊磨刀石")) << player.reads();
    player.goesBack().waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), HERO_VIEW.name);
}

TEST(HeroView, AnnouncesAMasteryOnce)
{
    Player player({.level = 46});
    auto rows = SlayersModel::getMasterInfo(EQUIP_NORMAL_MASTER);
    auto first = static_cast<int64_t>(rows[0].arg(0)), last = static_cast<int64_t>(rows.last()->arg(0));
    auto levels = [](int64_t value) {
        auto master = SlayersModel::getCurAndNextLevel(EQUIP_NORMAL_MASTER, value);
        return std::pair(master.curLevel, master.nextLevel);
    };
    auto all = static_cast<int64_t>(rows.size());
    EXPECT_EQ(levels(first - 1), std::pair(int64_t{0}, int64_t{1}));
    EXPECT_EQ(levels(first), std::pair(int64_t{1}, int64_t{2}));
    EXPECT_EQ(levels(last + 1), std::pair(all, int64_t{0}));

    SlayersModel model;
    model.setHeroData(*app.roleModel->getHeroByHeroEntry(HERO));
    std::vector<int64_t> levelsAnnounced;
    model.listen(app.events, HERO_EQUIP_MASTER_CHANGED,
                 [&](const MasterRise& rise) { levelsAnnounced.push_back(rise.curLevel); });
    auto strengthen = [&](int pieces) {
        player.changes([&](server::Player& role) {
            for (int i = 0; i < pieces; i++)
                role.changeHero(HERO)->mutable_equips(i)->set_level(first);
        });
        player.waits(.2);
        model.equipInfoUpdate(/*announces=*/true);
    };
    strengthen(3);
    EXPECT_TRUE(levelsAnnounced.empty());
    strengthen(4);
    strengthen(4);
    EXPECT_EQ(levelsAnnounced, std::vector<int64_t>{1});
}
