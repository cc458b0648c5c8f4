#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace table {
class TalentUpgradeCost;
}

namespace heroes {

/// Trains a hero's talent: attributes up to a limit, and skills.
class HeroTalentPanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;
    void left() override;

private:
    void show() override;
    void showAttributes();
    bool isFullyTrained() const;
    void showSkill();
    void showTrainingCosts();
    void train(int64_t times);
    void onTrained(const msg::TalentUpgradeRes& reply);
    /// Automatic training: continues after each confirmed result until something is missing.
    void continueAutoTraining();
    void stopAuto();
    void toggleAuto();
    void openSkillList();
    Rows<table::TalentUpgradeCost> ways() const; // ways to pay
    Costs costOf(const table::TalentUpgradeCost& way) const;

    size_t way_ = 0;
    int64_t pendingTraining_ = 0;     // the hero for whose training a reply is expected; 0: none
    int64_t unconfirmedTraining_ = 0; // the hero whose result isn't confirmed yet; 0: none
    bool isAuto_ = false;
};

}
