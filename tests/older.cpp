#include "app/manager/constants/items.h"
#include "app/manager/screens/bounty.h"
#include "app/manager/screens/explore.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/login.h"
#include "app/manager/screens/pagoda.h"
#include "app/manager/screens/temple.h"
#include "app/manager/screens/trials.h"
#include "app/models/older/TempleModel.h"
#include "app/views/common/Role.h"
#include "app/views/older/OlderScreen.h"
#include "message/temple.pb.h"
#include "save/pagoda.pb.h"
#include "team_fight.h"
#include "vz/Button.h"
#include "vz/ScrollView.h"
#include "vz/Stage.h"
#include <gtest/gtest.h>

// Older screens, which only the developers' tools open.

namespace {

Player::Options developerOptions(std::function<void(server::Player&)> prepare = {})
{
    return {.has = {{ITEM_DIAMOND_ENTRY, 1000}, {ITEM_EXPLORE_ACTION, 5}, {ITEM_EXPLORE_FIGHT, 5}},
            .level = 60,
            .prepare = std::move(prepare),
            .world = {.isDevelopment = true, .seed = 7}};
}

auto& temple(Player& player)
{
    return player.role().state.change<msg::TempleQueryRes>();
}

}

TEST(Older, ScreensOpenFromTheDevelopersTools)
{
    EXPECT_GE(OlderScreen::all().size(), 5u);
    for (auto screen : OlderScreen::all()) {
        SCOPED_TRACE(screen->title);
        Player player(developerOptions());
        player.opensPanel(DEV_TOOLS_DIALOG).taps("從前");
        auto before = player.reads();
        auto row = app.scene->find([&](vz::Node& node) {
            auto button = dynamic_cast<vz::Button*>(&node);
            return button && button->title() == screen->title;
        });
        ASSERT_TRUE(row);
        dynamic_cast<vz::ScrollView&>(*row->parent()->parent()).scrollToChild(*row);
        player.taps(*row).waits(3);
        EXPECT_FALSE(player.sees("補滿體力")) << "the tools must close";
        EXPECT_TRUE(app.scene->getTopViewName() != HOME_VIEW.name || player.reads() != before);
        EXPECT_EQ(player.logged().find("error"), std::string::npos) << player.logged();
    }
}

/// The borders between the four parts are slanted.
TEST(Older, FourModesOpenByTheirPartOfTheScreen)
{
    constexpr vz::Screen<> FOUR_MODES{"ChallengeView"};
    constexpr std::pair<vz::Vec2, std::string_view> MODES[] = {{{50, 200}, PARADISE_VIEW.name},
                                                               {{500, -30}, TRAIN_VIEW.name},
                                                               {{-500, 30}, BOUNTY_VIEW.name},
                                                               {{-50, -200}, FOUR_MODES.name}}; // this mode is closed
    Player player(developerOptions());
    player.opens(FOUR_MODES).waits(1);
    for (auto& [at, view] : MODES) {
        auto& stage = vz::Stage::get();
        stage.touch(vz::Touch::Began, stage.center() + at);
        stage.touch(vz::Touch::Ended, stage.center() + at);
        player.waits(2);
        EXPECT_EQ(app.scene->getTopViewName(), view);
        if (app.scene->getTopViewName() != FOUR_MODES.name)
            player.goesBack().waits(1);
    }
}

TEST(Older, TempleCanBeClimbed)
{
    Player player(developerOptions([](server::Player& role) {
        role.changeInfo().set_vip(3);
        role.state.change<msg::TempleQueryRes>().set_floor(4);
    }));
    giveStrongTeam(player);
    TempleModel::enter();
    player.waits(2).taps("挑戰");
    turnOnAutoFight(player);
    player.waitsFor([&] { return temple(player).floor() == 5; }, 400);
    EXPECT_TRUE(temple(player).is_in_box());
    player.waits(4).taps("繼續").waitsFor([] { return app.scene->getTopViewName() == BUDDHA_TEMPLE_VIEW.name; });
    auto own = app.scene->getTopView()->find([](vz::Node& node) { return dynamic_cast<Role*>(&node); });
    ASSERT_TRUE(own);
    auto before = own->position;
    player.waits(3);
    EXPECT_NE(own->position.y, before.y); // moves up to the next floor

    player.taps("挑戰").waits(2); // claims the box first
    EXPECT_FALSE(temple(player).is_in_box());
    EXPECT_EQ(temple(player).floor(), 5);
    player.tapsPicture("ui/plus").waits(1); // closes the prizes

    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.taps("快速通過").waits(1).taps("確定").waits(2);
    EXPECT_EQ(temple(player).clean_cnt(), 1);
    // The price is paid; a floor may contain some diamonds.
    EXPECT_LE(player.owns(ITEM_DIAMOND_ENTRY), diamonds - 50 + 100);
}

/// Sweeping the older tower pays once a day, only on development servers.
TEST(Older, TowerCanBeSweptOnceADay)
{
    auto best = [](server::Player& role) { role.state.change<save::Pagoda>().set_best(10); };
    Player player(developerOptions(best));
    auto points = [&] { return player.role().state.get<save::OlderPagoda>().points(); };
    player.opens(OLDER_TOWER_VIEW).taps("快速爬塔").waits(1).taps("確定").waits(2);
    int64_t once = points();
    EXPECT_GE(once, 50);
    player.tapsPicture("ui/plus").waits(1).taps("快速爬塔").waits(1).taps("確定").waits(2);
    EXPECT_EQ(points(), once);

    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.taps("再開寶箱").waits(1).taps("確定").waits(2);
    EXPECT_EQ(player.role().state.get<save::OlderPagoda>().boxes(), 1);
    EXPECT_LT(player.owns(ITEM_DIAMOND_ENTRY), diamonds);
}

TEST(Older, RequestsAreRefusedOnPublicServers)
{
    Player player({.level = 60});
    TempleModel::enter();
    player.waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    player.opens(OLDER_TOWER_VIEW).taps("快速爬塔").waits(1).taps("確定").waits(2);
    EXPECT_EQ(player.role().state.get<save::OlderPagoda>().points(), 0);
}

/// A step costs an action, and a fight returns to the older screen.
TEST(Older, ExplorationWorks)
{
    Player player(developerOptions());
    player.opens(OLDER_EXPLORE_VIEW, {}).waits(1).taps("出發").taps("探索").waits(4);
    EXPECT_EQ(player.owns(ITEM_EXPLORE_ACTION), 4);
    EXPECT_TRUE(player.sees("打瞌睡的石堆")) << player.reads();
    player.taps("普通攻擊").waits(2).tapsPicture("fight_btn_text_pass.png").waits(4).taps("繼續").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), OLDER_EXPLORE_VIEW.name);
}
