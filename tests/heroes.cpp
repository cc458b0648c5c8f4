#include "app/manager/constants/heroes.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/manager/events/home.h"
#include "app/manager/screens/bag.h"
#include "app/manager/screens/collection.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroListModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/equipment.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/gear.h"
#include "app/views/heroes/ArtifactMaterials.h"
#include "app/views/heroes/HeroArtifactPanel.h"
#include "app/views/heroes/HeroEquipPanel.h"
#include "player.h"
#include "screen.h"
#include "server/Player.h"
#include "server/Server.h"
#include "table/bonds.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "table/spells.pb.h"
#include <fmt/format.h>
#include <gmock/gmock.h>

using heroes::HeroArtifactPanel, heroes::HeroEquipPanel;

namespace {

constexpr int64_t HERO = 3011;
constexpr int64_t MEMORY = 500000 + HERO; // the hero's own item for awakening his equipment
constexpr int LIFE = 1, DEFENCE = 3;      // attributes
constexpr int STARS = 4;                  // tab of the hero screen
// Tabs of his weapon
constexpr std::pair<int, int> WEAPON_AWAKENING{WEAPON_SLOT, HeroEquipPanel::Awaken};
constexpr std::pair<int, int> WEAPON_QUALITY{WEAPON_SLOT, HeroEquipPanel::Quality};

HeroModel& hero()
{
    return *app.roleModel->getHeroByHeroEntry(HERO);
}

}

TEST(HeroDots, AppearWhenAllCostsCanBePaid)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 0}}, .level = 60});
    auto cost = app.configUtils->getHeroUpgradeInfo(hero().qualityInfo().sub_entry(), hero().grade());
    ASSERT_TRUE(cost);
    auto give = [&](int64_t less) {
        player.changes([&](server::Player& role) {
            role.changeHero(HERO)->set_level(std::max<int64_t>(cost->require_level(), 1));
            role.add(ITEM_GOLD_ENTRY, cost->gold() - role.amount(ITEM_GOLD_ENTRY) - less);
            for (int i = 0; i < cost->item_size(); i++)
                if (cost->item(i))
                    role.add(cost->item(i), cost->amount(i) - role.amount(cost->item(i)));
        });
        return hero().canHeroEvolution();
    };
    EXPECT_FALSE(give(1));
    EXPECT_FALSE(hero().getHeroRedPot(HERO_EVO_RED_POT));
    EXPECT_TRUE(give(0));
    EXPECT_TRUE(hero().getHeroRedPot(HERO_EVO_RED_POT));
    EXPECT_TRUE(hero().canHeroUpdate());
}

TEST(HeroDots, DisappearWhenOneMaterialIsMissing)
{
    Player player({.level = 60});
    player.changes([](server::Player& role) { role.changeHero(HERO)->set_level(60); });
    auto& tables = *app.configUtils;
    auto priceOf = [](auto& row) {
        std::vector<server::Price> price{{ITEM_GOLD_ENTRY, row.gold()}};
        for (int i = 0; i < row.item_size(); i++)
            if (row.item(i))
                price.push_back({row.item(i), row.amount(i)});
        return price;
    };
    auto star = tables.getHeroStarInfo(0, 0);
    std::vector<server::Price> starPrice{{ITEM_GOLD_ENTRY, star->gold()}, {ITEM_STAR_STONE_ENTRY, star->star_stone()}};
    for (int64_t item : star->star_item())
        starPrice.push_back({item, 1});
    auto advance = tables.getAdvanceByLevel(0); // 100 points, at least 10 for each try
    struct
    {
        const char* name;
        std::function<bool()> can;
        std::vector<server::Price> price;
    } const STEPS[] = {
        {"star", [] { return hero().canStarUp(); }, starPrice},
        {"breakthrough", [] { return hero().canAdvance(); }, {{ITEM_ADVANCE_ENTRY, 10 * advance->cost_num()}}},
        {"quality", [] { return hero().canEquipQuality(*hero().getEquip(0)); },
         priceOf(*tables.getEquipQualityConfig(0, 10))},
        {"weapon", [] { return hero().canEquipAwaken(*hero().getEquip(0)); },
         priceOf(*tables.getWeaponAwakenConfigByEntry(hero().info().equip(0), 1))},
        {"armour", [] { return hero().canEquipAwaken(*hero().getEquip(1)); },
         priceOf(*tables.getEquipAwakenConfigByPosition(1, 1))},
    };
    for (auto& step : STEPS) {
        auto canUpgradeWithout = [&](int64_t lacking) {
            player.changes([&](server::Player& role) {
                for (auto [item, amount] : step.price)
                    role.add(item, amount - (item == lacking) - role.amount(item));
            });
            return step.can();
        };
        EXPECT_TRUE(canUpgradeWithout(0)) << step.name;
        for (auto [item, amount] : step.price)
            EXPECT_FALSE(amount && canUpgradeWithout(item)) << step.name << " without item " << item;
    }
    // A material that is already placed isn't needed in the bag.
    player.changes([&](server::Player& role) {
        for (auto [item, amount] : starPrice)
            role.add(item, amount - role.amount(item));
        role.add(star->star_item(2), -1);
        role.changeHero(HERO)->set_star_items(2, star->star_item(2));
    });
    EXPECT_TRUE(hero().canStarUp());
}

TEST(HeroDots, ShowPotionsForHeroesFarBelowTheMaximum)
{
    Player player({.level = 30});
    auto can = [&](int64_t level, int64_t more) {
        player.changes([&](server::Player& role) {
            for (auto& potion : app.configUtils->getItemInfoByClass(EXP_ITEM))
                role.add(potion.entry(), -role.amount(potion.entry()));
            role.changeHero(HERO)->set_level(level);
            role.changeHero(HERO)->set_xp(app.configUtils->getHeroLevelUpByLevel(level)->exp() +
                                          app.configUtils->getHeroLevelUpByLevel(level + 1)->exp() + more);
        });
        return hero().canLevelUp();
    };
    int64_t highest = app.configUtils->getPlayerInfo(30)->hero_max_level();
    EXPECT_FALSE(can(highest - 3, 0));
    EXPECT_TRUE(can(highest - 3, 1));
    EXPECT_FALSE(can(highest - 2, 1));
}

TEST(HeroProgress, CountsUnlockedStars)
{
    auto star = [](int64_t level) {
        Player player({.level = level});
        return hero().getStarProgressValue();
    };
    int64_t first = 50; // player level that unlocks the first star
    EXPECT_EQ(star(first - 1), (HeroModel::Progress{1, 0}));
    EXPECT_EQ(star(first + 1), (HeroModel::Progress{1, 2}));

    Player player({.level = first});
    int64_t item = app.configUtils->getHeroStarInfo(0, 0)->star_item(0);
    EXPECT_EQ(hero().getHeroUpStarNeed().at(item), 1);
    EXPECT_EQ(hero().isNeededItem(item), true);
    player.changes([&](server::Player& role) { role.add(item, 1); });
    EXPECT_EQ(hero().isNeededItem(item), false);
    EXPECT_EQ(hero().isNeededItem(ITEM_STAR_STONE_ENTRY), std::nullopt);
}

TEST(HeroProgress, IsFullWithTheBestGems)
{
    constexpr int64_t ARTIFACT = 25010, BEST_GEMS[] = {40106, 40206, 40306, 40406};
    Player player({.level = 60});
    player.changes([&](server::Player& role) {
        for (int place : {0, 1}) {
            role.give(TYPE_ARTIFACT, ARTIFACT, 1);
            auto& artifact = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts(place);
            artifact.set_hero_entry(HERO);
            artifact.set_position(place);
            artifact.mutable_gemstone()->Assign(std::begin(BEST_GEMS), std::end(BEST_GEMS));
        }
    });
    EXPECT_EQ(hero().getEquipFushiProgressValue(), (HeroModel::Progress{80, 80}));
}

TEST(HeroDots, ShowEquipmentThatCanReachTheNextTenLevels)
{
    Player player({.level = 60});
    auto set = [&](std::array<int64_t, 4> levels, int64_t gold) {
        player.changes([&](server::Player& role) {
            for (int i = 0; i < 4; i++)
                role.changeHero(HERO)->mutable_equips(i)->set_level(levels[i]);
            role.add(ITEM_GOLD_ENTRY, gold - role.amount(ITEM_GOLD_ENTRY));
        });
        return hero().calEquipStrongRedStatus();
    };
    int64_t gold = 0;
    for (auto [position, from] : {std::pair(0, 12), {1, 15}, {2, 19}})
        for (int level = from + 1; level <= 20; level++)
            gold += app.configUtils->getEquipLevelUpCost(position, level)->cost_value();
    EXPECT_FALSE(set({12, 15, 19, 30}, gold - 1));
    EXPECT_FALSE(hero().getEquipStrongRedPot());
    EXPECT_TRUE(set({12, 15, 19, 30}, gold));
    for (int slot = 1; slot <= 4; slot++)
        EXPECT_EQ(hero().getHeroEquipRedPot(HERO_EQUIP_STRONG_RED_POT, slot), slot < 4) << slot;
}

TEST(HeroDots, ShowTheSlotForAnArtifact)
{
    constexpr int64_t CRIT = 23000, OTHER_CRIT = 24000, ANGER = 23030, FOOD = 23990;
    Player player({.has = {{ITEM_GOLD_ENTRY, 99999999}}, .level = 40});
    auto setArtifacts =
        [&](std::vector<std::pair<int64_t, int64_t>> artifacts) { // entry, and place from 1; 0: not worn
            player.changes([&](server::Player& role) {
                auto& list = *role.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts();
                list.Clear();
                for (auto [entry, place] : artifacts) {
                    auto& artifact = *list.Add();
                    artifact.set_id(role.server.newId()), artifact.set_entry(entry);
                    artifact.set_hero_entry(place ? HERO : 0), artifact.set_position(place ? place - 1 : 0);
                    artifact.set_level(place ? 3 : 0);
                }
            });
            hero().calRedPot();
        };
    auto dots = [](int kind) {
        return std::pair(hero().getHeroEquipRedPot(kind, 1), hero().getHeroEquipRedPot(kind, 2));
    };
    using Both = std::pair<bool, bool>;
    setArtifacts({});
    EXPECT_EQ(dots(HERO_ARTIFACT_ATTR_RED_POT), Both(false, false));
    setArtifacts({{CRIT, 0}});
    EXPECT_EQ(dots(HERO_ARTIFACT_ATTR_RED_POT), Both(true, true));
    setArtifacts({{CRIT, 1}, {OTHER_CRIT, 0}});
    EXPECT_EQ(dots(HERO_ARTIFACT_ATTR_RED_POT), Both(false, false)) << "two of the same kind can't be worn";
    setArtifacts({{CRIT, 1}, {ANGER, 0}});
    EXPECT_EQ(dots(HERO_ARTIFACT_ATTR_RED_POT), Both(false, true));
    EXPECT_EQ(hero().getArtifactStrongProgressValue().now, 3);
    setArtifacts({{CRIT, 2}, {FOOD, 0}});
    EXPECT_EQ(dots(HERO_ARTIFACT_ATTR_RED_POT), Both(false, false)) << "material can't be worn";
    EXPECT_EQ(dots(HERO_ARTIFACT_STRONG_RED_POT), Both(false, true));
}

TEST(HeroDots, CountMaterialsOneRecipeBelow)
{
    constexpr int64_t FIRST = 40101, SECOND = 40102, THIRD = 40103; // four of one kind make one of the next
    Player player({.level = 60});
    auto canMake = [&](int64_t first, int64_t second) {
        player.changes([&](server::Player& role) {
            role.add(FIRST, first - role.amount(FIRST));
            role.add(SECOND, second - role.amount(SECOND));
            role.add(THIRD, 1);
        });
        return HeroModel::calItemCompose(THIRD, 1);
    };
    EXPECT_TRUE(canMake(8, 2));
    EXPECT_FALSE(canMake(7, 2));
    EXPECT_TRUE(canMake(0, 4));
    EXPECT_TRUE(HeroModel::calItemCompose(SECOND, 0));
}

/// The last item of this star is made of three of the one before it, which the star needs, too.
TEST(HeroDots, CountMaterialsForAStarOnce)
{
    Player player({.level = 60});
    auto star = app.configUtils->getHeroStarInfo(0, 4);
    auto canStarUp = [&](int64_t materials) {
        player.changes([&](server::Player& role) {
            role.changeHero(HERO)->set_star_level(4);
            for (server::Price price : {server::Price{ITEM_GOLD_ENTRY, star->gold()},
                                        {ITEM_STAR_STONE_ENTRY, star->star_stone()},
                                        {star->star_item(0), 1},
                                        {star->star_item(1), 1},
                                        {star->star_item(2), materials}})
                role.add(price.item, price.amount - role.amount(price.item));
        });
        return hero().canStarUp();
    };
    EXPECT_FALSE(canStarUp(3));
    EXPECT_TRUE(canStarUp(4));
}

TEST(HeroDots, ShowANewBondUntilItIsSeen)
{
    Player player({.level = 60});
    int events = 0;
    vz::Owner screen;
    screen.listen(app.events, EQUIP_SHOW_EFFECT, [&](auto&) { events++; });
    auto awaken = [&](int64_t level) {
        player.changes(
            [&](server::Player& role) { role.changeHero(HERO)->mutable_equips(0)->set_awaken_level(level); });
        return hero().isCanActiveFetter();
    };
    EXPECT_FALSE(awaken(0));
    EXPECT_TRUE(awaken(1));
    EXPECT_TRUE(awaken(2));
    EXPECT_EQ(events, 1);
    for (auto bond : app.roleModel->getFetterConfigByEntry(HERO))
        app.roleModel->setRoleItem(fmt::format("{}{}_{}", FETTER_KEY, HERO, bond->order()), "1");
    EXPECT_FALSE(awaken(2));
}

TEST(HeroDots, HideABondThatWasSeen)
{
    Player player({.level = 60});
    player.changes([&](server::Player& role) { role.changeHero(HERO)->mutable_equips(0)->set_awaken_level(1); });
    player.opens(HERO_VIEW, {.hero_entry = HERO});
    ASSERT_TRUE(hero().getHeroRedPot(HERO_FRIEND_SHIP_RED_POT));
    player.taps("守護").waits(.5);
    EXPECT_FALSE(hero().getHeroRedPot(HERO_FRIEND_SHIP_RED_POT));
}

TEST(HeroDots, AreMissingOnPreviews)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 99999999}}, .level = 60});
    auto& previews = app.roleModel->getNotOwnedHeroes();
    ASSERT_FALSE(previews.empty());
    previews[0]->calRedPot();
    EXPECT_FALSE(previews[0]->canAttrUpdate());
}

TEST(HeroList, SortsRecruitableThenOwnedThenOtherHeroes)
{
    Player player({.level = 60});
    auto cost = [](int64_t hero) { return app.configUtils->getActiveHeroGhostStoneCount(hero); };
    constexpr int64_t RECRUITABLE = 4011, TOO_FEW_STONES = 2091;
    int events = 0;
    vz::Owner screen;
    screen.listen(app.events, HEROE_CARDS_ENOUGH, [&] { events++; });
    player.changes([&](server::Player& role) {
        role.add(RECRUITABLE, cost(RECRUITABLE) - role.amount(RECRUITABLE));
        role.add(TOO_FEW_STONES, cost(TOO_FEW_STONES) - 1 - role.amount(TOO_FEW_STONES));
    });
    EXPECT_EQ(events, 1);
    player.changes([&](server::Player& role) { role.add(RECRUITABLE, 1); });
    EXPECT_EQ(events, 1) << "the hero could be recruited before";
    HeroListModel list;
    auto all = list.getHeroListByTab(0);
    ASSERT_GE(all.available.size(), 2u);
    EXPECT_EQ(all.available.front().info().entry(), RECRUITABLE);
    EXPECT_TRUE(all.available.back().hero);
    EXPECT_EQ(std::ranges::count(all.lacking, TOO_FEW_STONES, [](auto& entry) { return entry.info().entry(); }), 1);
    EXPECT_EQ(std::ranges::count(all.available, TOO_FEW_STONES, [](auto& entry) { return entry.info().entry(); }), 0);
    EXPECT_EQ(list.getAllHerosData().size(), all.available.size() + all.lacking.size());
    EXPECT_TRUE(list.getHeroListByTab(6).available.empty());
}

/// Refining uses only as many stones as the piece needs.
TEST(Equipment, IsRefinedWithStones)
{
    constexpr int64_t SMALL_STONE = 10390, BIG_STONE = 10590, HAT = 1;
    Player player({.has = {{SMALL_STONE, 50}, {BIG_STONE, 9999}}, .level = 60});
    auto hat = [] { return *hero().getEquip(HAT); };
    auto defence = hero().getAttrValueByAttrId(DEFENCE);
    auto rows = app.configUtils->getEquipNormalRefineConfig(HAT);

    player.opens(HERO_VIEW, {.hero_entry = HERO, .equip = std::pair(HAT, HeroEquipPanel::Refine)}).taps("精煉");
    std::string events;
    for (int i = 0; i < 20; i++)
        if (auto words = player.waits(.1).reads(); words.find("成功") != std::string::npos)
            events = words;
    EXPECT_THAT(events, testing::HasSubstr("精煉1階\n成功！"));
    EXPECT_EQ(hat().refine_level(), 1);
    EXPECT_EQ(player.owns(SMALL_STONE), 50 - rows[0].exp() / 10);
    EXPECT_GT(hero().getAttrValueByAttrId(DEFENCE), defence);

    app.roleModel->HeroEquipRefineReq(HERO, HAT, BIG_STONE, 9999);
    app.roleModel->HeroEquipRefineReq(HERO, HAT, ITEM_GOLD_ENTRY, 1);
    player.waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 20000);
    for (int i = 0; i < 40 && hat().refine_level() < std::ssize(rows); i++) {
        player.changes([](server::Player& role) { role.add(BIG_STONE, 9999 - role.amount(BIG_STONE)); });
        app.roleModel->HeroEquipRefineReq(HERO, HAT, BIG_STONE, 9999);
        player.waits(.5);
    }
    EXPECT_EQ(hat().refine_level(), std::ssize(rows));
    auto left = player.owns(BIG_STONE);
    EXPECT_GT(left, 0);
    app.roleModel->HeroEquipRefineReq(HERO, HAT, BIG_STONE, 5);
    player.waits(.5);
    EXPECT_EQ(player.owns(BIG_STONE), left);
}

/// Undoing an awakening costs diamonds and returns all materials. Without enough diamonds nothing happens.
TEST(Equipment, ReturnsMaterialsOfItsLastAwakening)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 10'000'000}, {ITEM_DIAMOND_ENTRY, 29}}, .level = 60});
    for (int64_t position : {0, 2}) {
        player.changes([&](server::Player& role) {
            for (int64_t item : {int64_t{ITEM_AWAKEN_STONE_ENTRY}, MEMORY})
                role.add(item, 50 - role.amount(item));
            role.changeHero(HERO)->mutable_equips(static_cast<int>(position))->set_awaken_level(1);
        });
        auto gold = player.owns(ITEM_GOLD_ENTRY);
        app.roleModel->heroEquipAwakenReq(HERO, position);
        player.waits(.5);
        ASSERT_EQ(hero().getEquip(position)->awaken_level(), 2);
        ASSERT_LT(player.owns(ITEM_AWAKEN_STONE_ENTRY), 50);

        auto forget = [&] {
            player.opens(HERO_VIEW, {.hero_entry = HERO, .equip = std::pair(position, HeroEquipPanel::Awaken)});
            player.taps("收回覺醒").waits(1).taps("確定").waits(1);
        };
        forget();
        EXPECT_EQ(hero().getEquip(position)->awaken_level(), 2) << "29 diamonds aren't enough";
        player.tapsPicture("ui/close").waits(1); // closes the offer to buy diamonds
        player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 1); });
        forget();
        EXPECT_EQ(hero().getEquip(position)->awaken_level(), 1);
        EXPECT_EQ(player.owns(ITEM_AWAKEN_STONE_ENTRY), 50);
        EXPECT_EQ(player.owns(MEMORY), 50);
        EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), gold);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
        player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 29); });
        player.goesBack().waits(1);
    }
}

/// The player taps the button again while the first one is still on its way.
TEST(Equipment, TakesBackOneAwakeningAtATime)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 80, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->mutable_equips(0)->set_awaken_level(3);
                   }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .equip = WEAPON_AWAKENING}).taps("收回覺醒").waits(1);
    player.server->delay(3);
    player.taps("確定").waits(.5).taps("收回覺醒").waits(4);
    EXPECT_EQ(player.role().hero(HERO)->equips(0).awaken_level(), 2);
    EXPECT_FALSE(player.sees("會忘記最近想起的")) << player.reads();
}

/// After a further awakening, the question what comes back would name the costs of another step.
TEST(Equipment, AwakensNoFurtherWhileItAsksWhatComesBack)
{
    Player player(
        {.has = {{ITEM_AWAKEN_STONE_ENTRY, 100}, {MEMORY, 100}, {ITEM_GOLD_ENTRY, 9'000'000}},
         .level = 90,
         .prepare = [](server::Player& role) { role.changeHero(HERO)->mutable_equips(0)->set_awaken_level(3); }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .equip = WEAPON_AWAKENING}).waits(1).server->delay(2);
    player.taps("收回覺醒").waits(.3).taps("覺醒").waits(5);
    EXPECT_EQ(player.role().hero(HERO)->equips(0).awaken_level(), 3);
    EXPECT_TRUE(player.sees("會忘記最近想起的")) << player.reads();
}

TEST(Equipment, EmptySlotSaysWhetherAnArtifactFits)
{
    constexpr int64_t WHETSTONE = 25010, CHOOSE = 990121, NOTHING = 990122;
    Player player({.level = 60});
    auto saysNothingFits = [&](int position) {
        player.opens(HERO_VIEW, {.hero_entry = HERO, .artifact = std::pair(position, HeroArtifactPanel::Wear)});
        return player.sees(text(NOTHING));
    };
    EXPECT_TRUE(saysNothingFits(0));
    player.changes([](server::Player& role) { role.give(TYPE_ARTIFACT, WHETSTONE, 2); });
    EXPECT_FALSE(player.sees(text(NOTHING)));
    player.taps(text(CHOOSE)).taps("裝備").waits(3).goesBack().waits(1);
    EXPECT_TRUE(saysNothingFits(1)) << "only one of each kind can be worn";
}

/// The list is still filling when the new sign-in at midnight replaces all records.
TEST(Equipment, MaterialListFillsDuringANewSignIn)
{
    constexpr int64_t FOOD = 23990, MANY = 300;
    Player player({.level = 60, .prepare = [](server::Player& role) { role.give(TYPE_ARTIFACT, FOOD, MANY); }});
    auto materials = vz::make<heroes::ArtifactMaterials>(std::set<int64_t>(), [](auto) {});
    materials->open();
    app.isZeroUpdate = true;
    player.server->cut();
    player.waitsFor(
        [&] {
            int64_t shown = 0;
            materials->find([&](vz::Node& node) {
                shown += dynamic_cast<ArtifactItem*>(&node) != nullptr;
                return false;
            });
            return shown == MANY;
        },
        30);
}

TEST(HeroList, IgnoresASecondPressOfTheBackKey)
{
    Player player;
    player.opens(NEW_HERO_LIST_VIEW).opens(HERO_VIEW, {.hero_entry = HERO});
    for (auto screen : {NEW_HERO_LIST_VIEW.name, HOME_VIEW.name}) {
        pressBackKey();
        player.waits(.1);
        pressBackKey();
        player.waits(1);
        EXPECT_EQ(app.scene->getTopViewName(), screen);
    }
}

/// The button for the star appears at the same place as the one for its materials.
TEST(HeroGrowth, ShowsANewStarAfterFastTaps)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 9'000'000}, {HERO, 900}, {ITEM_STAR_STONE_ENTRY, 900}},
                   .level = 65,
                   .prepare = [](server::Player& role) { role.changeHero(HERO)->set_level(30); }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = STARS});
    int64_t level = 0;
    for (double pause : {.2, .3, .4, .8}) {
        player.changes([level](server::Player& role) {
            for (int64_t item : app.configUtils->getHeroStarInfo(0, level)->star_item())
                role.add(item, 1);
        });
        player.tapsPicture("btn_yellow").waits(pause).tapsPicture("btn_yellow").waits(2);
        EXPECT_EQ(player.role().hero(HERO)->star_level(), ++level);
        ASSERT_TRUE(player.sees("點一下畫面繼續")) << "after " << pause << " seconds";
        player.taps("點一下畫面繼續").waits(2);
    }
}

/// An upgrade uses up the placed constellations.
TEST(HeroGrowth, PromisesWhatANewStarBrings)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 9'000'000}, {ITEM_STAR_STONE_ENTRY, 900}}, .level = 65});
    player.changes([](server::Player& role) {
        *role.changeHero(HERO)->mutable_star_items() = app.configUtils->getHeroStarInfo(0, 0)->star_item();
    });
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = STARS});
    auto before = hero().getAttrValueByAttrId(DEFENCE);
    auto promised = player.reads();
    player.tapsPicture("btn_yellow").waits(3);
    auto gain = hero().getAttrValueByAttrId(DEFENCE) - before;
    EXPECT_THAT(promised, testing::HasSubstr(fmt::format("+{}\n", gain)));
}

/// Three constellations of one kind make one of the next. The player is asked when others are made in between, or when
/// another place needs one of the three.
TEST(HeroGrowth, AsksBeforeMakingAConstellationOfMoreThanItsOwnMaterial)
{
    constexpr int64_t BASKET = 108000, UMBRELLA = 110000, BENCH = 111000;
    Player player({.has = {{BASKET, 30}, {UMBRELLA, 1}}, .level = 70, .prepare = [](server::Player& role) {
                       role.changeHero(HERO)->set_star(1);
                       role.changeHero(HERO)->set_star_level(1);
                   }});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .tab = STARS}).taps("可合成").waits(1);
    EXPECT_TRUE(player.sees("雨傘座×1、竹籃座×6")) << player.reads();
    player.taps("取消").waits(1);
    EXPECT_EQ(player.owns(BASKET), 30);
    player.taps("可合成").waits(1).taps("確定").waits(1);
    EXPECT_EQ(player.owns(BASKET), 24);
    EXPECT_EQ(player.owns(BENCH), 1);

    player.taps("可合成").waits(1);
    EXPECT_EQ(player.owns(BASKET), 21);
    player.changes([](server::Player& role) { role.pay({{BASKET, 18}, {UMBRELLA, 1}}); }).waits(1);
    player.taps("可合成").waits(1);
    EXPECT_TRUE(player.sees("竹籃座×3")) << player.reads();
}

/// The hero's level changes nothing in his skill, but his third grade improves it.
TEST(HeroGrowth, ShowsTheSkillAsFightsUseIt)
{
    Player player({.level = 65});
    auto& skill = *app.configUtils->getSpellInfoByEntry(hero().getSpell(1));
    for (int64_t grade : {2, 3}) {
        player.changes([&](server::Player& role) {
            role.changeHero(HERO)->set_level(40);
            role.changeHero(HERO)->set_grade(grade);
        });
        player.opens(HERO_VIEW, {.hero_entry = HERO}).waits(1);
        EXPECT_TRUE(player.sees(spellText(skill, skill.effect_des(), grade == 3 ? 3 : 0))) << player.reads();
        player.goesBack().waits(1);
    }
}

/// The message shows only the gain of its own upgrade.
TEST(HeroGrowth, ShowsOnlyTheGainOfTheLastUpgrade)
{
    constexpr int64_t POTION = 102;
    Player player({.has = {{POTION, 50}}, .level = 65});
    player.opens(HERO_VIEW, {.hero_entry = HERO}).opens(BAG_VIEW, 0);
    player.changes([](server::Player& role) { role.changeHero(HERO)->set_grade(4); }).waits(1);
    auto lifeBefore = hero().getAttrValueByAttrId(LIFE);
    player.goesBack().waits(1).taps("升級");
    auto gain = std::ceil(hero().getAttrValueByAttrId(LIFE) - lifeBefore);
    ASSERT_GT(gain, 0) << player.reads();
    EXPECT_TRUE(player.sees(fmt::format("+{:.0f}", gain))) << player.reads();
}

/// The player goes on to another hero before the first one's comments have come.
TEST(HeroTalk, ShowsOnlyWhatIsSaidAboutTheHero)
{
    Player player({.level = 40, .prepare = [](server::Player& role) { role.addHero(1031); }});
    {
        SlayersModel model;
        model.requestDiscussPanel(HERO);
        model.sendDiscussContent("蒼嵐最會飛");
        player.waits(1);
    }
    player.server->delay(6);
    player.opens(HERO_VIEW, {.hero_entry = HERO}).taps("留言").goesBack().goesBack().waits(.5);
    player.opens(HERO_VIEW, {.hero_entry = 1031}).taps("留言");
    for (int i = 0; i < 20; i++)
        ASSERT_FALSE(player.waits(.5).sees("蒼嵐最會飛")) << player.reads();
}

/// Recruiting a hero, for instance, shows his card itself.
TEST(HeroList, ShowsNoCardOfANewHeroAboveAnotherScreen)
{
    constexpr int64_t NEW_HERO_ENTRY = 3021;
    Player player({.level = 60});
    ASSERT_FALSE(app.roleModel->getHeroByHeroEntry(NEW_HERO_ENTRY));
    player.opens(NEW_HERO_LIST_VIEW).opens(FETTER_VIEW).opens(BAG_VIEW, 0);
    player.changes([](server::Player& role) { role.addHero(NEW_HERO_ENTRY); }).waits(1);
    ASSERT_TRUE(app.roleModel->getHeroByHeroEntry(NEW_HERO_ENTRY));
    EXPECT_FALSE(player.sees(text(WORD_NEW_COMPANION))) << player.reads();
}

TEST(HeroGrowth, GoesFromAMasteryToTheTabThatRaisesIt)
{
    Player player({.level = 65});
    player.opens(HERO_VIEW, {.hero_entry = HERO, .equip = WEAPON_QUALITY});
    ASSERT_FALSE(player.sees("一鍵強化"));
    auto piece = app.configUtils->getEquipInfoByEntry(hero().getEquip(1)->entry());
    player.taps("大師").waits(1).taps(text(piece->name())).waits(1);
    EXPECT_TRUE(player.sees("一鍵強化")) << player.reads();
}

TEST(HeroGrowth, UsesThePotionThatIsTappedBesideItsPlus)
{
    constexpr int64_t POTION = 104;
    Player player({.has = {{POTION, 9}}, .level = 60});
    player.opens(HERO_VIEW, {.hero_entry = HERO}).waits(1);
    auto potion = screen::topmost([](vz::Node& node) {
        auto item = dynamic_cast<Item*>(&node);
        return item && item->data().entry == POTION;
    });
    ASSERT_TRUE(potion);
    vz::Stage::get().tap(potion->onScreen(potion->center() + vz::Vec2{12, 8}));
    player.waits(1);
    EXPECT_EQ(player.owns(POTION), 8);
}

TEST(Town, HeroesOpenTheirScreenWhenTapped)
{
    constexpr double UNTIL_ALL_HAVE_COME = 8; // seconds
    Player player({.level = 60});
    player.waits(UNTIL_ALL_HAVE_COME);
    auto figure = app.scene->getTopView()->find([](vz::Node& node) { return dynamic_cast<Role*>(&node) != nullptr; });
    ASSERT_TRUE(figure);
    app.events.dispatch(OPEN_FUNCTION, FUNCTION_SHOP_PANEL);
    player.waits(1);
    screen::tap(*figure); // closes the panel, beside which he stands
    player.waits(.1);
    screen::tap(*figure); // the second tap of a double tap isn't meant for him
    player.waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    player.taps(*figure).waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HERO_VIEW.name);
    player.goesBack().waits(2).taps(*figure->find(screen::showsPicture("ui/name"))).waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HERO_VIEW.name);
}
