#pragma once
#include "app/manager/events/fight.h"
#include "app/manager/screens/heroes.h"

namespace result {

/// What a team can do at once to become stronger.
struct GrowthStep
{
    const char* icon;
    std::string words;
    HeroViewParam there;
};
/// The one that helps most: the way that has been left furthest behind, among those for which the player owns what it
/// takes. Nothing when he can't afford any.
std::optional<GrowthStep> bestStep(const std::vector<FightUnit>& team);

}
