#pragma once
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/battle.h"
#include "app/models/battle/Fights.h"
#include "app/views/battle/BattleView.h"
#include "vz/Owner.h"
#include <optional>

/// The battle screen; null if there is no fight.
inline battle::BattleView* battleView()
{
    return dynamic_cast<battle::BattleView*>(app.scene->getView(BATTLE_VIEW.name));
}

/// Records how the last fight ended.
struct EndListener : vz::Owner
{
    EndListener()
    {
        listen(app.events, FIGHT_END, [this](const FightEnd& fight) { end = fight; });
    }
    std::optional<FightEnd> end;
};
