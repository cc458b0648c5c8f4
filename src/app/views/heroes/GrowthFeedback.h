#pragma once
#include "app/models/heroes/SlayersModel.h"
#include "app/views/growth/AttrStyleType1.h"
#include "app/views/heroes/AbilityBadge.h"
#include "app/views/heroes/HeroAttrDetailPanel.h"

namespace heroes {

/// Shows what each upgrade of the hero has brought: a notice for a small one, a panel for a larger one, the whole
/// screen for the greatest. Then the power counts up. An invisible node of the hero's screen.
class GrowthFeedback : public vz::Node
{
public:
    struct Screen
    {
        SlayersModel& model;
        AbilityBadge& badge;
        HeroAttrDetailPanel& detail;
        std::function<HeroModel*()> hero;
        std::function<bool()> isCovered;
        /// Plays the animation of the new star, then calls `done`.
        std::function<void(std::function<void()> done)> shine;
    };
    explicit GrowthFeedback(Screen screen) : screen_(std::move(screen)) {}
    void build() override;

private:
    /// The upgrade that a reply announced. The changed hero arrives just before or after it.
    struct Step
    {
        int kind = 0;  // of AttrStyleTYPE
        int whole = 0; // of GROWTH; 0: not shown on the whole screen
        int64_t artifactBefore = 0, artifactNow = 0;
    };

    void listenToUpgradeSteps();
    void listenToChangedGear();
    void listenToUpgradeTexts();
    void showChanges();
    void present(const Step& step, const HeroModel& before, const HeroModel& now, AttrNotice notice);
    void compareArtifacts(const HeroModel& now);
    void compareAwakening(const HeroModel& before, const HeroModel& now);
    void celebrate(const HeroModel& before, const HeroModel& now, int whole);
    void rollPower();

    Screen screen_;
    Step step_;
    bool artifactsChanged_ = false;
    std::string title_;
    std::vector<AttrTextLine> content_;
    bool hasMasteryText_ = false;
    vz::Timer comparisonTimer_;
};

}
