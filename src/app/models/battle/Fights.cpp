#include "app/models/battle/Fights.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/battle.h"

static std::map<int64_t, const FightKind*>& kinds()
{
    static std::map<int64_t, const FightKind*> all;
    return all;
}

FightKind::FightKind(std::initializer_list<int> types, FightTraits traits) : traits(std::move(traits))
{
    for (int type : types)
        kinds()[type] = this;
}

const FightKind& FightKind::of(int64_t fightType)
{
    static const FightKind unknown({}, {});
    auto known = kinds().find(fightType);
    return known == kinds().end() ? unknown : *known->second;
}

void openFight(FightParam fight)
{
    app.scene->pushView(BATTLE_VIEW, std::make_shared<FightParam>(std::move(fight)));
}
