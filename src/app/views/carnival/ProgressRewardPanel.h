#pragma once
#include "app/views/common/kit.h"

namespace carnival {

/// The great prize, and the progress towards it: more completed tasks give more of it.
class ProgressRewardPanel : public vz::Node
{
public:
    explicit ProgressRewardPanel(vz::Size size) : Node(size) {}
    void build() override;

private:
    void refresh();
    void showGreatPrize();
    void showTiers();
    void showClaim();

    vz::Node* content_ = nullptr;
};

}
