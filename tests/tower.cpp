#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/battle.h"
#include "app/models/RoleModel.h"
#include "app/models/tower/InfiniteModel.h"
#include "app/views/common/Role.h"
#include "duel.h"
#include "message/login.pb.h"
#include "message/tower.pb.h"
#include "table/tasks.pb.h"
#include <gtest/gtest.h>

namespace {

constexpr vz::Screen<> TOWER{"InfiniteView"};

msg::TowerBaseInfo& climb(Player& player)
{
    return *player.role().state.change<msg::TowerQueryRes>().mutable_info();
}

/// What the first task that counts floors has counted.
int64_t climbed(Player& player)
{
    for (auto& task : player.role().state.get<msg::QueryMyselfActivityRes>().tasks())
        if (auto row = app.configUtils->getTaskInfo(task.entry()); row && row->require_type() == TASK_TOWER)
            return task.progress();
    return -1;
}

/// Guards and the player's own figure, from the bottom up: who can be tapped.
vz::Node* nextGuard()
{
    return app.scene->getTopView()->find([](vz::Node& node) {
        auto role = dynamic_cast<Role*>(&node);
        return role && role->onClick;
    });
}

}

TEST(Tower, AWonFloorPaysAndLeadsToTheNext)
{
    Player player({.level = 60});
    callTheBest(player);
    player.opens(TOWER).waits(1);
    player.taps(*nextGuard()).waits(1).taps("挑戰");
    letThemFight(player);
    player.waitsFor([&] { return climb(player).current_progress() == 2; }, 400);
    EXPECT_EQ(climb(player).can_clean_fight_progress(), 1);
    EXPECT_FALSE(player.role().state.get<msg::TowerFightCompleteRes>().prizes().empty());
}

TEST(Tower, AfterAResetTheFloorsOfOldCanBeSweptAgain)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1000}}, .level = 60, .prepare = [](server::Player& role) {
                       auto& info = *role.state.change<msg::TowerQueryRes>().mutable_info();
                       info.set_current_progress(19);
                       info.set_can_clean_fight_progress(18);
                       role.changeInfo().set_vip(2);
                   }});
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_TOWER), 1);
    player.opens(TOWER).waits(1).taps("重置").waits(1).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(climb(player).current_progress(), 13);
    int64_t counted = climbed(player);
    player.taps("一鍵通關").waits(2);
    EXPECT_EQ(climb(player).current_progress(), 19);
    EXPECT_EQ(climbed(player), counted + 6);
    player.tapsPicture("ui/plus"); // closes the rewards
    player.waits(1).taps("重置").waits(.5);
    EXPECT_TRUE(player.sees("今天的重置次數用完了"));
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_TOWER), 0);
}

/// Else the last floor would be had for the first one's guard.
TEST(Tower, ASweepCallsOffTheFightThatIsUnderWay)
{
    Player player({.level = 60, .prepare = [](server::Player& role) {
                       auto& info = *role.state.change<msg::TowerQueryRes>().mutable_info();
                       info.set_can_clean_fight_progress(18);
                   }});
    player.opens(TOWER).waits(1);
    app.infiniteModel->fightCall();
    player.waitsFor([] { return app.scene->getTopViewName() == BATTLE_VIEW.name; }).waits(4);
    app.sockets->send(SOCKET_GAME, msg::TowerFightCleanReq(), app.roleModel->ownerRef());
    player.tapsPicture("fight_btn_text_pass.png").waitsFor([] {
        return app.scene->getTopViewName() != BATTLE_VIEW.name;
    });
    EXPECT_EQ(climb(player).current_progress(), 19);
}
