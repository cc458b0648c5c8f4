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

/// The kind whose traits name this line-up. A line-up that no traits name has the number of its kind of fight.
const FightKind& FightKind::ofLineup(int64_t lineup)
{
    if (lineup == LINEUP_TYPE_MAIN) // most kinds use it, so it mustn't lead to the first of them
        return of(lineup);
    auto own = std::ranges::find_if(kinds(), [lineup](auto& kind) { return kind.second->traits.lineup == lineup; });
    return own == kinds().end() ? of(lineup) : *own->second;
}

void openFight(FightParam fight)
{
    bool isReplay = !fight.results.empty();
    // While the replay was being loaded, a live fight may have begun. The replay mustn't take its place.
    if (isReplay && tellsPlayerToFinishFight())
        return;
    app.scene->pushView(BATTLE_VIEW, std::make_shared<FightParam>(std::move(fight)));
}
