#include "app/models/battle/Fights.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/teams.h"
#include "table/stages.pb.h"

/// Returns from a single fight to the result of the whole team fight; from there the player returns to the room.
static void backToTeamFight(const FightExit& fight)
{
    auto all = std::any_cast<std::shared_ptr<const TeamFieldData>>(&fight.param->param);
    if (!all) // it wasn't opened from there
        return app.scene->pushView(TEAM_LEVEL_VIEW);
    app.scene->pushView(TEAM_LEVEL_VIEW,
                        {.stageEntry = (*all)->stageInfo->entry(), .isFromRecord = (*all)->isFromRecord});
    app.scene->pushView(TEAM_FIELD_VIEW, *all, FIGHT_AT_ITS_END);
}

static const Fights<> stageFights{FIGHT_TYPE_TEAM, {.back = &backToTeamFight}};
static const Fights<> turns{FIGHT_TYPE_HALVANE_ONE_TURN,
                            {.back = vz::Screen<>{"HalvaneView"}, .showsEmptyPrizes = true}}; // for five against five
