#pragma once
#include "app/views/common/kit.h"

namespace heroes {

/// The power of the hero on the screen, in the corner. After an upgrade it counts up and shows the gain.
class AbilityBadge : public vz::Node
{
public:
    AbilityBadge() : Node(vz::Size{300, 60}) {}
    void build() override;

    int64_t ability() const { return ability_; }
    /// Shows the value without an animation: for another hero, or when the screen comes back.
    void setAbility(int64_t ability);
    void rollTo(int64_t ability);
    void removeGain();

private:
    void showGain(int64_t gain);

    int64_t ability_ = 0;
    vz::Label* number_ = nullptr;
    vz::Ref<vz::Label> gain_;
};

}
