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
/// The upgrade that helps most: of those that the player can pay for, the one that is furthest behind. None when the
/// player can't pay for any.
std::optional<UpgradeAdvice> bestUpgrade(const std::vector<FightUnit>& team);

}
