#pragma once
#include "app/views/heroes/GrowthPanel.h"

struct Artifact;

namespace heroes {

/// One of the two artifacts that a hero wears: put on, fed with others, refined, set with gems.
class HeroArtifactPanel : public GrowthPanel
{
public:
    enum Tab { Wear = 1, Strengthen, Refine, Gems };

    HeroArtifactPanel(int64_t hero, SlayersModel& model, int slot, Tab tab)
        : GrowthPanel(hero, model), slot_(slot), tab_(tab)
    {}

private:
    void show() override;
    void showEmpty();
    void showArtifact(const Artifact& artifact, const std::string& words);
    void showWearing(const Artifact& artifact);
    void showStrengthening(const Artifact& artifact);
    void warnOfLoss(int64_t words, std::function<void()> goOn);
    void showRefining(const Artifact& artifact);
    void showGems(const Artifact& artifact);

    /// Loose ones that go together with what he wears already.
    void chooseArtifact();
    void chooseGem(int place);
    void composeGems();

    int slot_;
    Tab tab_;
    std::set<int64_t> food_; // that was chosen
};

}
