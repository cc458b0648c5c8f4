#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// The hero's attributes, and potions that give experience.
class HeroUpgradePanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    vz::Button* levelUpButton() const { return levelUp_; }

private:
    void show() override;
    void showAttributes();
    void showSkill();
    void showPotions();
    void showLevelUpButton(const std::vector<int64_t>& kindsOfPotions);
    /// Uses as many potions as the next level takes, but no more than `most`. Without any, offers some for sale.
    void usePotions(int64_t potion, int64_t most);
    void buy(int64_t potion);

    vz::Button* levelUp_ = nullptr;
};

}
