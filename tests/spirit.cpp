#include "app/manager/screens/spirit.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleModel.h"
#include "app/models/spirit/SpiritModel.h"
#include "app/rules/protocol.h"
#include "player.h"
#include "screen.h"
#include "server/growth.h"
#include "table/spirit.pb.h"
#include "vz/Label.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

namespace {

constexpr int64_t LITTLE_LIGHT = 2371001, TINDER = 200131, GREAT_TINDER = 200132, SWEETS = 2307;

auto& owned(Player& player)
{
    return player.role().state.change<msg::QueryMyselfHeroRes>();
}
/// Of the player's first hero.
double attack(Player& player)
{
    constexpr int ATTACK = 2;
    return server::attribute(owned(player).heroes(0), ATTACK);
}
/// Keeps a finger on the label.
void hold(Player& player, std::string_view title, double seconds)
{
    auto& stage = vz::Stage::get();
    auto words = stage.root->find([title](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text() == title;
    });
    ASSERT_TRUE(words);
    auto at = words->onScreen(words->center());
    stage.touch(vz::Touch::Began, at);
    player.waits(seconds);
    stage.touch(vz::Touch::Ended, at);
}

}

/// Equips the spirit from the prize of level 30, raises it ten levels and one grade, and removes it.
TEST(Spirit, EquipUpgradeAndRemove)
{
    Player player({.has = {{TINDER, 30}, {GREAT_TINDER, 8}, {SWEETS, 25}},
                   .level = 30,
                   .prepare = [](server::Player& role) { role.give(TYPE_SPRITE, LITTLE_LIGHT, 1); }});
    double before = attack(player);
    player.opens(SPIRIT_VIEW, {}).waits(1);
    EXPECT_TRUE(player.sees("還沒有星火陪他")) << player.reads();
    player.taps("選擇星火").waits(1).taps(*screen::button("選擇")).waits(1);
    ASSERT_EQ(owned(player).element_sprite(0).hero_entry(), owned(player).heroes(0).entry());
    double equippedAttack = attack(player);
    EXPECT_GT(equippedAttack, before);
    EXPECT_GT(app.roleModel->getRedPointState(FUNCTION_ANGLE), 0);

    player.taps("升級").waits(1).taps("餵他").waits(1);
    EXPECT_EQ(owned(player).element_sprite(0).level(), 2);
    hold(player, "餵他", 8);
    EXPECT_EQ(owned(player).element_sprite(0).level(), 11) << "until the food is used up";
    EXPECT_GT(attack(player), equippedAttack);
    player.goesBack().waits(.5).taps("進階").waits(1).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(owned(player).element_sprite(0).entry(), LITTLE_LIGHT + 1);
    EXPECT_EQ(player.owns(SWEETS), 0);

    player.goesBack().waits(3).taps("放下").waits(1);
    EXPECT_EQ(attack(player), before);
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_ANGLE), 0);
    EXPECT_TRUE(player.sees("還沒有星火陪他")) << player.reads();
}

TEST(Spirit, EquipsAndUpgradesJewels)
{
    constexpr int64_t WATER = 2610101, FIRE = 2620101;
    Player player({.level = 40, .prepare = [](server::Player& role) {
                       role.give(TYPE_SPRITE, LITTLE_LIGHT, 1);
                       for (int64_t jewel : {WATER, WATER, FIRE, FIRE})
                           role.give(TYPE_ELEMENT_JEWEL, jewel, 1);
                       auto& all = role.state.change<msg::QueryMyselfHeroRes>();
                       all.mutable_element_sprite(0)->set_hero_entry(all.heroes(0).entry());
                   }});
    int64_t hero = owned(player).heroes(0).entry();
    auto jewel = [&](int place) { return owned(player).element_jewel(place); };
    SpiritModel model;
    auto equip = [&](int place, int64_t slot) {
        model.equipJewelReq(hero, jewel(place).id(), slot);
        player.waits(.5);
    };
    double before = attack(player);
    equip(0, 1);
    EXPECT_GT(attack(player), before);
    equip(1, 2); // refused: the same kind
    EXPECT_TRUE(player.sees(text(proto::ALREADY_DONE))) << player.reads();
    equip(2, 3); // refused: a locked slot
    equip(2, 0);
    EXPECT_EQ(jewel(1).position(), 0);
    EXPECT_EQ(jewel(2).position(), 0);
    equip(2, 1); // replaces the first jewel
    EXPECT_EQ(jewel(0).sprite_id(), 0);
    EXPECT_EQ(jewel(2).position(), 1);
    model.removeJewelReq(hero, jewel(2).id(), 1);
    player.waits(.5);
    EXPECT_EQ(attack(player), before);

    // A jewel uses up others for experience, and no more of them than it needs.
    auto row = app.configUtils->getSpiritJewelInfoByEntry(WATER);
    int64_t all = experienceRoom(jewel(0)), each = experienceFrom(jewel(1));
    EXPECT_EQ(SpiritModel::getJewelMaxLevel(*row), 5);
    model.upLevelJewelReq(jewel(0).id(), {jewel(0).id(), jewel(1).id(), jewel(1).id(), jewel(2).id(), jewel(3).id()});
    player.waits(.5);
    ASSERT_EQ(owned(player).element_jewel_size(), 1);
    EXPECT_EQ(experienceRoom(jewel(0)), all - 3 * each);
}

TEST(Spirit, ChoosesNoPreciousJewelsAsFood)
{
    constexpr int64_t WORN = 2610401, PLAIN = 2620101, PRECIOUS = 2630401;
    Player player({.level = 40, .prepare = [](server::Player& role) {
                       role.give(TYPE_SPRITE, LITTLE_LIGHT, 1);
                       for (int64_t jewel : {WORN, PRECIOUS, PLAIN})
                           role.give(TYPE_ELEMENT_JEWEL, jewel, 1);
                       auto& all = role.state.change<msg::QueryMyselfHeroRes>();
                       all.mutable_element_sprite(0)->set_hero_entry(all.heroes(0).entry());
                   }});
    auto& jewels = owned(player).element_jewel();
    SpiritModel().equipJewelReq(owned(player).heroes(0).entry(), jewels[0].id(), 1);
    constexpr int JEWELS = 2; // tab
    player.opens(SPIRIT_VIEW, {.hero_tab_index = JEWELS}).waits(1).taps("四品").waits(1).taps("升級").waits(1);
    player.taps("全選").waits(.5).tapsPicture("ui/btn_yellow").waits(1);
    ASSERT_EQ(jewels.size(), 2) << player.reads();
    EXPECT_EQ(jewels[1].entry(), PRECIOUS);
    player.taps("全選").waits(.5);
    EXPECT_TRUE(player.sees("剩下的都很珍貴")) << player.reads();
}

TEST(Spirit, CountsAllSpiritsEverOwned)
{
    Player player({.level = 40, .prepare = [](server::Player& role) {
                       role.give(TYPE_SPRITE, LITTLE_LIGHT + 4, 1); // the same spirit, four grades higher
                       role.give(TYPE_SPRITE, LITTLE_LIGHT, 1);
                   }});
    player.opens(SPIRIT_VIEW, {}).waits(1).tapsPicture("ui/func_collection").waits(1);
    EXPECT_TRUE(player.sees("5/15")) << player.reads(); // progress to the next level
    player.taps("領取").waits(2);
    auto book = [&]() -> auto&
    {
        return player.role().state.change<msg::ElementBookQueryRes>();
    };
    ASSERT_EQ(book().award_records_size(), 1);
    // Spirits that the player no longer has still count, and the prize is given only once.
    player.changes([&](server::Player&) { owned(player).clear_element_sprite(); });
    EXPECT_EQ(book().total_grade(), 5);
    SpiritModel().elementBookAwardReq(1);
    player.waits(1);
    EXPECT_EQ(book().award_records_size(), 1);
}

TEST(Spirit, ReadsTheTables)
{
    Player player;
    struct Case
    {
        int64_t total, level;
    };
    for (auto [total, level] : {Case{4, 0}, {5, 1}, {269, 9}, {270, 10}, {900, 10}})
        EXPECT_EQ(bookLevel(total), level) << total;
    EXPECT_EQ(slotsOf(*app.configUtils->getSpiritInfoById(LITTLE_LIGHT)), (std::vector<int64_t>{0, 0, 5, 10}));
    auto talents = talentsOf(*app.configUtils->getSpiritInfoById(LITTLE_LIGHT));
    ASSERT_EQ(talents.size(), 4u);
    EXPECT_EQ(talents[3].needJewelGrade, 40);
    EXPECT_EQ(SpiritModel::valueText(20003, .05), "5.0%");
    EXPECT_EQ(SpiritModel::valueText(2001, 40.2), "41");
    EXPECT_EQ(SpiritModel::valueText(1002, 200), "2.0%");
}
