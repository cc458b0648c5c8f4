#pragma once
#include "app/views/explore/pieces.h"

namespace explore {

/// One of the big ones, before the three who have found him, with both ways to attack him.
class BossStage : public vz::Node
{
public:
    /// Whoever has just been found drops in from above.
    BossStage(ExploreModel& model, const Boss& boss, bool isNew);
    void build() override;

    std::function<void()> onBack;
    const Boss& boss() const { return boss_; }

private:
    void showLand();
    void showHead();
    void showFoot();
    void dropIn();
    void fall();

    ExploreModel& model_;
    Boss boss_;
    bool isNew_;
    float left_; // of what was drawn for a screen 1136 wide
    vz::Node *land_ = nullptr, *head_ = nullptr, *foot_ = nullptr;
    Role* figure_ = nullptr;
    std::vector<Role*> team_;
    std::vector<vz::Button*> attacks_;
};

}
