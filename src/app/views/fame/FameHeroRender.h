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
    /// Level, progress, and whether there is something for him.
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

/// How far he is on the way to the next level, of a hundred.
float percentOf(const Fame& fame);
/// He stands with his feet at the place.
vz::Node* figure(vz::Node& on, const vz::Place& place, const HeroModel& hero);

}
