#pragma once
#include "app/views/heroes/GrowthPanel.h"
#include <map>

namespace table {
class HeroStarInfo;
}

namespace heroes {

/// Raises the hero's stars. Each step first needs up to four items to be placed.
class HeroStarUpPanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    vz::Button* starBtn() const { return starBtn_; }
    /// Plays the animation of the new star, then calls `done`.
    void playEffects(std::function<void()> done);

private:
    void show() override;
    /// Shows what the next step adds to the hero. It uses up the placed items, with all that they grant.
    void showNextBonuses(const table::HeroStarInfo& step);
    void showAllBonuses(const table::HeroStarInfo& step);
    void showItems(const table::HeroStarInfo& step);
    void showPlaceAll(const std::vector<int64_t>& missing);
    void showStarUpButton(const table::HeroStarInfo& step, bool canPay);
    std::map<int64_t, double> presentBonuses(const table::HeroStarInfo& step) const;
    std::vector<int64_t> missingItems(const table::HeroStarInfo& step) const;

    vz::Button* starBtn_ = nullptr;
};

}
