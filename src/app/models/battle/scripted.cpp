/*
 * Turns a stage's list of team groups into the parameters of a fight, and opens the battle view
 * with them for a try-out. `openTryOut` looks up the stage, lets `scriptedFight` build the
 * parameters with one group on the player's side, then adds the place to return to before it
 * pushes the view.
 */
#include "app/models/battle/scripted.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/models/battle/Fights.h"
#include "app/models/logic/constants.h"
#include "table/stages.pb.h"

static const Fights<> prologue{FIGHT_TYPE_GUIDE, {.mayLeaveText = 0}};
static const Fights<> tryOuts{FIGHT_TYPE_TRY, {.canSkip = true}};

/// The same random numbers each time, so that a scripted fight goes the same way unless the player acts differently.
static constexpr int64_t FIXED_FIGHT_URANDOM[] = {
    7215, 2983, 1996, 3252, 7768, 2903, 5465, 8897, 6659, 7791, 8982, 4700, 2280, 3019, 2560, 5422,
    8086, 1724, 6550, 4333, 3416, 9209, 6843, 4977, 4528, 2343, 2374, 2460, 1562, 4744, 7135, 266,
    4815, 315,  814,  2519, 4778, 7418, 5525, 3976, 1735, 8151, 4293, 8346, 7954, 3010, 9503, 742,
    3563, 2965, 9086, 2336, 1440, 4694, 8088, 2951, 5770, 223,  4015, 1097, 7986, 5692, 8507, 7173};

FightParamPtr scriptedFight(const table::StageInfo& stage, int64_t fightType, int ownGroups)
{
    constexpr int MAX_TICKS = 4500;
    auto param = std::make_shared<FightParam>();
    param->stage_entry = stage.entry();
    auto& fight = param->fight_arg;
    fight.set_fight_type(fightType);
    for (int i = 0; i < stage.group_size(); i++) {
        // A slot without a group adds no team but still counts as a position: with groups 0, 5, 6
        // and `ownGroups` 1, both 5 and 6 become opponents.
        if (stage.group(i) <= 0)
            continue;
        bool isOwn = i < ownGroups; // every later group is a wave of opponents
        // With groups 12, 30, 31 and `ownGroups` 1, group 12 attacks, and 30 and 31 become two
        // separate defending teams, in that order.
        auto& team = *(isOwn ? fight.add_attackers() : fight.add_defenders())->mutable_team_info();
        team.set_source(logic::TEAM_SOURCE_NPC_GROUP);
        team.set_refer(stage.group(i));
    }
    auto& option = *fight.add_options();
    option.set_fight_type(fightType);
    option.set_mode(logic::MODE_GLOBAL_MANUAL); // the player may choose when heroes use their skills
    option.set_reporter_mode(false);            // played, not only shown
    option.set_max_tick(MAX_TICKS);
    option.mutable_urandom()->Add(std::begin(FIXED_FIGHT_URANDOM), std::end(FIXED_FIGHT_URANDOM));
    return param;
}

void openTryOut(int64_t stage, const ReturnTarget& back)
{
    // An unknown stage opens nothing.
    auto row = app.configUtils->getStageInfoByEntry(stage);
    if (!row)
        return;
    auto param = scriptedFight(*row, FIGHT_TYPE_TRY);
    param->back = back;
    app.scene->pushView(BATTLE_VIEW, param);
}
