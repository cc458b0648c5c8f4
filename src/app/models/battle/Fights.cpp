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

const FightKind& FightKind::of(int64_t fightType)
{
    static const FightKind unknown({}, {});
    auto known = kinds().find(fightType);
    return known == kinds().end() ? unknown : *known->second;
}

/// Some kinds of fights name the line-up that they use. Other line-ups have the number of their fight.
const FightKind& FightKind::ofLineup(int64_t lineup)
{
    if (lineup == LINEUP_TYPE_MAIN) // used by every kind that names none
        return of(lineup);
    auto own = std::ranges::find_if(kinds(), [lineup](auto& kind) { return kind.second->traits.lineup == lineup; });
    return own == kinds().end() ? of(lineup) : *own->second;
}

void openFight(FightParam fight)
{
    bool isReplay = !fight.results.empty();
    if (isReplay && mustFinishFight()) // a live fight has begun before the replay came
        return;
    app.scene->pushView(BATTLE_VIEW, std::make_shared<FightParam>(std::move(fight)));
}
