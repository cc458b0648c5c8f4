#include "app/models/battle/Fights.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/battle.h"
#include "vz/Log.h"

static std::map<int64_t, const FightKind*>& kinds()
{
    static std::map<int64_t, const FightKind*> all;
    return all;
}

FightKind::FightKind(std::initializer_list<int> types, FightTraits traits) : traits(std::move(traits))
{
    for (int type : types)
        if (!kinds().emplace(type, this).second)
            vz::logError("two kinds of fights have the number {}", type);
}

static const FightKind& kindWithDefaultTraits()
{
    static const FightKind plain({}, {});
    return plain;
}

const FightKind& FightKind::of(int64_t fightType)
{
    auto known = kinds().find(fightType);
    return known == kinds().end() ? kindWithDefaultTraits() : *known->second;
}

const FightKind& FightKind::ofLineup(int64_t lineupOrFightType)
{
    if (lineupOrFightType == LINEUP_TYPE_MAIN) // most kinds of fights use it
        return kindWithDefaultTraits();
    for (auto& [type, kind] : kinds())
        if (kind->traits.lineup == lineupOrFightType)
            return *kind;
    return of(lineupOrFightType); // no line-up has the number of a type
}

void openFight(FightParam fight)
{
    bool isReplay = !fight.results.empty();
    // While the replay was being loaded, a live fight may have begun. The replay mustn't take its place.
    if (isReplay && tellsPlayerToFinishFight())
        return;
    app.scene->pushView(BATTLE_VIEW, std::make_shared<FightParam>(std::move(fight)));
}
