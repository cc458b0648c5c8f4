#pragma once
#include "app/models/explore/ExploreModel.h"
#include "app/views/common/kit.h"

namespace explore {

/// One of the two daily bonus times. It is highlighted while it lasts; touching it shows details.
class BonusTime : public vz::Node
{
public:
    explicit BonusTime(ExploreBonus bonus) : Node(vz::Size{190, 66}), bonus_(bonus) { touchable = true; }
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    bool isOn() const;
    void refresh();
    void showTip();

    ExploreBonus bonus_;
    vz::Node *light_ = nullptr, *tip_ = nullptr;
    vz::Sprite *ring_ = nullptr, *icon_ = nullptr;
    vz::Label *name_ = nullptr, *hours_ = nullptr;
};

}
