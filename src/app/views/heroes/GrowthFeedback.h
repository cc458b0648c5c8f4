#pragma once
#include "app/models/heroes/SlayersModel.h"
#include "app/views/growth/AttrStyleType1.h"
#include "app/views/heroes/AbilityBadge.h"
#include "app/views/heroes/HeroAttrDetailPanel.h"

namespace heroes {

/// Tells what each step of growth has brought: small ones by a notice, larger ones by a panel, the greatest on the
/// whole screen; then the power counts up. An invisible part of the screen that ends with it.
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
        /// Lets the new star shine, then calls.
        std::function<void(std::function<void()> done)> shine;
    };
    explicit GrowthFeedback(Screen screen) : screen_(std::move(screen)) {}
    void build() override;

private:
    /// What a reply announced; the change itself comes before or after it.
    struct Step
    {
        int kind = 0;  // of AttrStyleTYPE
        int whole = 0; // of GROWTH: it gets the whole screen
        int64_t artifactBefore = 0, artifactNow = 0;
    };

    void hearSteps();
    void hearTexts();
    void settle();
    void compareArtifacts(const HeroModel& now);
    void compareAwakening(const HeroModel& before, const HeroModel& now);
    void celebrate(const HeroModel& before, const HeroModel& now, int whole);
    void roll();

    Screen screen_;
    Step step_;
    bool artifactsChanged_ = false;
    std::string title_;
    std::vector<AttrTextLine> content_;
    bool hasMaster_ = false;
    vz::Timer settling_;
};

}
