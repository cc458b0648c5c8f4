#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace table {
class HeroStarInfo;
}

namespace heroes {

/// Stars, by four things that have to be laid out first.
class HeroStarUpPanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    vz::Button* starBtn() const { return starBtn_; }
    /// The new star shines over the card, then it calls.
    void playEffects(std::function<void()> done);

private:
    void show() override;
    bool showItems(const table::HeroStarInfo& step);

    vz::Button* starBtn_ = nullptr;
    bool canLay_ = false;
};

}
