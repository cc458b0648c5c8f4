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

/// The only kind of fight that uses this line-up. `lineup` can also be the type of a fight. The main line-up belongs to
/// no kind, as most of them use it: then the traits are the default ones.
const FightKind& FightKind::ofLineup(int64_t lineup)
{
    auto own = std::ranges::find_if(kinds(), [lineup](auto& kind) { return kind.second->traits.lineup == lineup; });
    bool hasOwnKind = lineup != LINEUP_TYPE_MAIN && own != kinds().end();
    return hasOwnKind ? *own->second : of(lineup);
}

void openFight(FightParam fight)
{
    bool isReplay = !fight.results.empty();
    // While the replay was being loaded, a live fight may have begun. The replay mustn't take its place.
    if (isReplay && tellsPlayerToFinishFight())
        return;
    app.scene->pushView(BATTLE_VIEW, std::make_shared<FightParam>(std::move(fight)));
}
