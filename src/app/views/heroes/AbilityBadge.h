#pragma once
#include "app/views/common/kit.h"

namespace heroes {

/// The shown hero's power, large in the corner of the screen. After a step of growth it counts up and names the gain.
class AbilityBadge : public vz::Node
{
public:
    AbilityBadge() : Node(vz::Size{300, 60}) {}
    void build() override;

    int64_t ability() const { return ability_; }
    /// At once: another hero, or the way back from another screen.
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
