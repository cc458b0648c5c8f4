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
    void trainAuto();
    void train(int64_t times);
    void onTrained(const msg::TalentUpgradeRes& reply);
    void confirmAfterReconnection();
    /// Trains again after each confirmed result, until the player stops it, the hero is fully trained, or something is
    /// missing.
    void continueAutoTraining();
    void stopAuto();
    void toggleAuto();
    void openSkillList();
    Rows<table::TalentUpgradeCost> ways() const; // ways to pay
    Costs costOf(const table::TalentUpgradeCost& way) const;

    int64_t heroAwaitingResult_ = 0;       // of the training that the server has been asked for; 0: nobody
    int64_t heroAwaitingConfirmation_ = 0; // until the server has taken the confirmation of that result; 0: nobody
    bool isAuto_ = false;
};

}
