#pragma once
#include "app/views/explore/boss.h"

namespace explore {

/// A boss and three heroes of the line-up, with both ways to attack.
class BossStage : public vz::Node
{
public:
    BossStage(ExploreModel& model, const Boss& boss);
    void build() override;
    /// For a boss that has just been found: it lands, the ground shakes and everybody jumps. Then its name slides in
    /// from above and the buttons from below.
    void playEntrance();

    std::function<void()> onBack;
    const Boss& boss() const { return boss_; }

private:
    void showLand();
    void showFighters();
    void showHead();
    void showFooter();
    void showBossOver();

    ExploreModel& model_;
    Boss boss_;
    float left_; // left edge of the 1136 points in the middle
    vz::Node *land_ = nullptr, *head_ = nullptr, *footer_ = nullptr;
    Role* figure_ = nullptr;
    std::vector<Role*> team_;
    std::vector<vz::Button*> attacks_;
};

}
