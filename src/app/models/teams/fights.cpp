#include "app/models/battle/Fights.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/teams.h"
#include "table/stages.pb.h"

/// A team fight consists of single fights, which the player can watch from the screen with the whole result. Afterwards
/// that screen opens again, above the screen with the rooms.
static void backToTeamFight(const FightExit& fight)
{
    auto teamFight = std::any_cast<std::shared_ptr<const TeamFieldData>>(&fight.param->param);
    if (!teamFight) // the fight wasn't opened from that screen
        return app.scene->pushView(TEAM_LEVEL_VIEW);
    auto& data = **teamFight;
    app.scene->pushView(TEAM_LEVEL_VIEW, {.stageEntry = data.stageInfo->entry(), .isFromRecord = data.isFromRecord});
    app.scene->pushView(TEAM_FIELD_VIEW, *teamFight, FIGHT_AT_ITS_END);
}

static const Fights<> stageFights{FIGHT_TYPE_TEAM, {.back = &backToTeamFight}};
static const Fights<> turns{FIGHT_TYPE_HALVANE_ONE_TURN,
                            {.back = vz::Screen<>{"HalvaneView"}, .showsEmptyPrizes = true}}; // for five against five
