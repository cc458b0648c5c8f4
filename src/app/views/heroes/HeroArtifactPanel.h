#pragma once
#include "app/views/heroes/GrowthPanel.h"

struct Artifact;

namespace table {
class ArtifactRefine;
}

namespace heroes {

/// One of the hero's two artifacts: choosing, strengthening, refining, and setting gems.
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
    void showWornArtifact(const Artifact& artifact);
    void showLevelBonuses(const Artifact& artifact, int64_t next);
    int64_t chosenExperience();
    void chooseMaterials();
    void showStrengthening(const Artifact& artifact);
    void showStrengthenButtons(const Artifact& artifact, int64_t exp);
    /// Shows the artifacts that will be used up. A tap lets the player choose others.
    void showChosenMaterials();
    /// Raises an artifact to this level; `rest` is the experience that is left over.
    void strengthen(int64_t id, int64_t level, int64_t rest, int64_t gold);
    void confirmMaterialLoss(int64_t words, std::function<void()> goOn);
    void showRefining(const Artifact& artifact);
    void showRefineButton(int64_t id, const std::vector<const Artifact*>& copies, const std::string& title,
                          bool isPossible);
    std::vector<const Artifact*> showCopies(const Artifact& artifact, size_t needed);
    void showRefinementBonuses(const table::ArtifactRefine& now, const table::ArtifactRefine* next, int64_t part,
                               bool isBreak);
    void showGems(const Artifact& artifact);

    /// Offers the spare artifacts that can be worn together with the hero's other one.
    void chooseArtifact();
    void chooseGem(int socket);
    void composeGems();

    int slot_;
    Tab tab_;
    std::set<int64_t> chosenMaterials_; // ids of the artifacts chosen as material
};

}
