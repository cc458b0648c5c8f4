#pragma once
#include "app/views/common/kit.h"

namespace carnival {

/// The great prize, and the steps on the way there: the more is done, the more comes.
class ProgressRewardPanel : public vz::Node
{
public:
    explicit ProgressRewardPanel(vz::Size size) : Node(size) {}
    void build() override;

private:
    void refresh();
    vz::Node* content_ = nullptr;
};

}
