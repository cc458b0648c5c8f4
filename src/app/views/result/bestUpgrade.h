#pragma once
#include "app/manager/events/fight.h"
#include <functional>
#include <optional>

namespace result {

struct UpgradeAdvice
{
    const char* icon;
    std::string words;
    std::function<void()> open; // the screen for it
};
/// Of the upgrades that the player can make at once, the one that is furthest behind. If there is none, sweeps: they
/// bring materials, and the level that the next upgrades need.
std::optional<UpgradeAdvice> bestUpgrade(const std::vector<FightUnit>& team);

}
