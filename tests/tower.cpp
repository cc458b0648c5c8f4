/*
 * Plays the tower through the client's screens and checks both what is shown and what the server's
 * state holds for that player. Where a test needs a player further on, its prepare function writes
 * the progress into that state before the tower is opened. Taps and direct calls on the model take
 * effect only after a while, so waits separate the steps. Two numbers belong together:
 * current_progress is the floor to fight next, and can_clean_fight_progress the last one a sweep
 * may pass, for example 19 and 18.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/Dialogs.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/battle.h"
#include "app/models/RoleModel.h"
#include "app/models/tower/InfiniteModel.h"
#include "app/views/common/Role.h"
#include "message/login.pb.h"
#include "message/tower.pb.h"
#include "screen.h"
#include "table/tasks.pb.h"
#include "team_fight.h"
#include <gtest/gtest.h>

namespace {

constexpr vz::Screen<> TOWER{"InfiniteView"};

// The reference leads into the server's own state, so a write through it changes the player's
// game. Waiting conditions call this anew on each try to see the progress move.
msg::TowerBaseInfo& towerInfo(Player& player)
{
    return *player.role().state.change<msg::TowerQueryRes>().mutable_info();
}

/// The progress of the first task that counts floors.
int64_t taskProgress(Player& player)
{
    for (auto& task : player.role().state.get<msg::QueryMyselfActivityRes>().tasks())
        if (auto row = app.configUtils->getTaskInfo(task.entry()); row && row->require_type() == TASK_TOWER)
            return task.progress();
    // Makes a missing task fail the sweep test: the count would stay at -1, while -1 + 6 = 5 is
    // expected.
    return -1;
}

/// The guard that can be tapped: the next one to fight.
vz::Node* nextGuard()
{
    // Null if no guard in the top view has a tap handler. The tests dereference the result at
    // once, so the tower must be open and loaded before.
    return app.scene->getTopView()->find([](vz::Node& node) {
        auto role = dynamic_cast<Role*>(&node);
        return role && role->onClick;
    });
}

}

TEST(Tower, GivesPrizesForAWonFloorAndOpensTheNext)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 10000}}, .level = 60});
    giveStrongTeam(player);
    player.opens(TOWER).waits(1);
    player.taps(*nextGuard()).waits(1);
    app.infiniteModel->buyAttributesCall(1); // for all his gold
    player.waits(1).taps("挑戰").waits(1);
    // Shows that the purchase went through. It is checked before the fight is won, since prizes
    // may bring gold again.
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 0);
    turnOnAutoFight(player);
    player.waitsFor([&] { return towerInfo(player).current_progress() == 2; }, 400);
    EXPECT_EQ(towerInfo(player).can_clean_fight_progress(), 1);
    EXPECT_TRUE(towerInfo(player).buff_choice().empty());
    EXPECT_FALSE(player.role().state.get<msg::TowerFightCompleteRes>().prizes().empty());
}

/// The player's figure walks to the guard first.
TEST(Tower, OpensNoShopThatTheFightWouldCover)
{
    Player player({.level = 60});
    player.opens(TOWER).waits(1);
    auto& plus = *app.scene->getTopView()->find(screen::showsPicture("ui/plus"));
    // Taken while the tower is at rest. The later tap goes to this point of the stage, whatever
    // lies there by then, and follows the challenge without a wait, so that it falls into the
    // figure's walk.
    auto at = plus.onScreen(plus.center());
    player.taps(*nextGuard()).waits(1).taps("挑戰");
    vz::Stage::get().tap(at);
    player.waits(.5);
    EXPECT_FALSE(app.dialogs->getDialogOpened());
}

// The reset leads from floor 19 to 19 - 6 = 13, and the sweep passes floors 13 to 18 and ends at
// 19 again. The task is read between the two, so the difference of 6 comes from the sweep alone.
// The second reset is refused, and the red point has gone out with the first.
TEST(Tower, SweepsPassedFloorsAfterAReset)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 60, .prepare = [](server::Player& role) {
                       auto& info = *role.state.change<msg::TowerQueryRes>().mutable_info();
                       info.set_current_progress(19);
                       info.set_can_clean_fight_progress(18);
                       role.changeInfo().set_vip(2);
                   }});
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_TOWER), 1);
    player.opens(TOWER).waits(1).taps("重置").waits(1).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(towerInfo(player).current_progress(), 13) << "six floors lower";
    int64_t counted = taskProgress(player);
    player.taps("一鍵通關").waits(2);
    EXPECT_EQ(towerInfo(player).current_progress(), 19);
    EXPECT_EQ(taskProgress(player), counted + 6);
    player.tapsPicture("ui/plus"); // closes the prizes
    player.waits(1).taps("重置").waits(.5);
    EXPECT_TRUE(player.sees("今天的重置次數用完了"));
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_TOWER), 0);
}

TEST(Tower, KeepsTheNextFloorsDrumsOverAReset)
{
    // Bought while floor 19 is next, so it must outlast both the way down to 13 and the sweep back
    // up.
    constexpr int64_t DRUM = 55; // the first of floor 19
    Player player({.has = {{ITEM_GOLD_ENTRY, 10000}}, .level = 60, .prepare = [](server::Player& role) {
                       auto& info = *role.state.change<msg::TowerQueryRes>().mutable_info();
                       info.set_current_progress(19);
                       info.set_can_clean_fight_progress(18);
                   }});
    player.opens(TOWER).waits(1);
    app.infiniteModel->buyAttributesCall(DRUM);
    player.waits(1).taps("重置").waits(1).tapsPicture("ui/btn_yellow").waits(2).taps("一鍵通關").waits(2);
    EXPECT_EQ(towerInfo(player).current_progress(), 19);
    EXPECT_TRUE(app.infiniteModel->hasDrum(DRUM));
}

/// The price rises with each purchase of the day.
TEST(Tower, OffersNoResetsBeforeThePriceIsKnown)
{
    Player player({.level = 60, .prepare = [](server::Player& role) { role.changeInfo().set_vip(15); }});
    // Holds back the replies, so the first tap, sent without a wait after opening, comes before
    // the price. The same button is tapped again once the delay has passed.
    player.server->delay(3);
    player.opens(TOWER);
    auto& more = *screen::topmost(screen::showsPicture("ui/plus"));
    player.taps(more);
    EXPECT_FALSE(player.sees("購買重置次數")) << player.reads();
    player.waits(3).taps(more);
    EXPECT_TRUE(player.sees("購買重置次數")) << player.reads();
}

/// On a slow connection, the player may ask for it a second time before the first reply.
TEST(Tower, TakesNoResetThatChangesNothing)
{
    // A new player has no floors to go back, so the reset must be refused and not counted as one
    // of the day's.
    Player player({.level = 60});
    player.opens(TOWER).waits(1);
    app.infiniteModel->refreshCall();
    player.waits(1);
    EXPECT_TRUE(player.sees("你已經在這裡了")) << player.reads();
    EXPECT_EQ(towerInfo(player).refresh_cnt(), 0);
}

/// Otherwise a win against the first guard would count for the last floor.
TEST(Tower, CancelsTheRunningFightOnASweep)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       auto& info = *role.state.change<msg::TowerQueryRes>().mutable_info();
                       info.set_can_clean_fight_progress(18);
                   }});
    player.opens(TOWER).waits(1);
    app.infiniteModel->fightCall();
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }).waits(4);
    // Sent past the screens, because the battle covers the tower's own button. The sweep passes
    // floor 18 while the fight goes on; ending that fight afterwards must leave the progress at
    // 19.
    app.sockets->send(SOCKET_GAME, msg::TowerFightCleanReq(), app.roleModel->ownerRef());
    player.tapsPicture("fight_btn_text_pass.png").waitsFor([] {
        return app.scene->getTopViewName() != BATTLE_VIEW.name;
    });
    EXPECT_EQ(towerInfo(player).current_progress(), 19);
}
