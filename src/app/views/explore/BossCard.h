#pragma once
#include "app/views/explore/boss.h"
#include "vz/GridView.h"

namespace explore {

/// A boss's card: figure, name, life and remaining time. Below is room for buttons.
class BossCard : public vz::Node
{
public:
    /// `isNext`: highlighted.
    BossCard(const ExploreModel& model, const Boss& boss, bool isNext = false);
    void build() override;

    BossHealthBar* healthBar() const { return healthBar_; }
    static vz::GridOptions row(float width);

private:
    const ExploreModel& model_;
    Boss boss_;
    bool isNext_;
    BossHealthBar* healthBar_ = nullptr;
};
/// The cards slide in from the right, one after the other.
void playEntrance(vz::ScrollView& row);

}
