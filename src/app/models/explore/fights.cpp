#include "app/models/battle/Fights.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/explore.h"

static void goBack(const FightExit& fight)
{
    ExploreReturn back;
    if (auto before = std::any_cast<ExploreReturn>(&fight.param->param))
        back = *before;
    back.outcome = fight.isCancel ? ExploreReturn::NoFight : fight.isWon() ? ExploreReturn::Won : ExploreReturn::Lost;
    back.isReplay = fight.param->isReplay;
    app.scene->pushView(back.isOlder ? OLDER_EXPLORE_VIEW : EXPLORE_VIEW, back);
}

static const Fights<> fights{
    FIGHT_TYPE_EXPLORE,
    {.back = goBack, .isBoss = true, .isEndless = true, .ground = 100026, .music = UI_EFFECT_MUSIC::COMBAT_ISLAND}};
