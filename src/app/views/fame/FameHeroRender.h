#pragma once
#include "app/models/fame/FameModel.h"
#include "app/views/common/kit.h"

namespace fame {

/// A hanging scroll with a hero's portrait.
class FameHeroRender : public vz::Node
{
public:
    static constexpr vz::Size SIZE{216, 455};

    FameHeroRender(std::shared_ptr<HeroModel> hero, const FameModel& model);
    void build() override;
    /// Updates level, progress, and the dot that says that there are letters for the hero.
    void refresh();

    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;

private:
    std::shared_ptr<HeroModel> hero_;
    const FameModel& model_;
    vz::Node* light_ = nullptr;
    vz::Node* dot_ = nullptr;
    vz::Label* level_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
};

/// The progress towards the next level, in percent.
float percentOf(const Fame& fame);
/// The quality of a hero's scroll, and of the name's colour on it.
int scrollQuality(const HeroModel& hero);
/// A hero's figure. The place is at its feet.
vz::Node* figure(vz::Node& on, const vz::Place& place, const HeroModel& hero);

}
