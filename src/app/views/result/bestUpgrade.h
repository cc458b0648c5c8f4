#pragma once
#include "app/manager/events/fight.h"
#include "app/manager/screens/heroes.h"

namespace result {

/// An upgrade that the player can make at once.
struct UpgradeAdvice
{
    const char* icon;
    std::string words;
    HeroViewParam heroScreen;
};
/// Of the upgrades that the player can make at once, the one that is furthest behind, if there is any.
std::optional<UpgradeAdvice> bestUpgrade(const std::vector<FightUnit>& team);

}
