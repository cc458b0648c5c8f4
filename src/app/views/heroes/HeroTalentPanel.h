#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace table {
class TalentUpgradeCost;
}

namespace heroes {

/// What a hero is born with, and what he can make of it by training.
class HeroTalentPanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;

private:
    void show() override;
    void showAttributes();
    void showSkill();
    void showWays();
    void train(int64_t times);
    /// Once more as soon as the last training has been kept, until something is missing.
    void goOn();
    void stopAuto();
    void listSkills();
    Rows<table::TalentUpgradeCost> ways() const; // of paying
    Costs costOf(const table::TalentUpgradeCost& way) const;

    size_t way_ = 0;
    int64_t trained_ = 0; // the hero whose training is under way
    int64_t unsure_ = 0;  // the same, until its result is known to be kept
    bool isAuto_ = false;
    bool isFull_ = false;
};

}
