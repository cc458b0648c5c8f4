#pragma once
#include "app/models/logic/Effect.h"
#include "vz/Effect.h"

namespace battle {

class BattleRole;

/// Values of a row's `buff_effect_position`. Any other: at the feet.
inline constexpr int AT_BODY = 1, ABOVE_HEAD = 2, BESIDE_HEAD = 3, BEHIND = 4;

/// Shows a buff on a fighter as long as it lasts. A child of the fighter's node.
class BuffShow : public vz::Node
{
public:
    BuffShow(const logic::Effect& effect, BattleRole& role) : effect_(effect), role_(role) {}

    const logic::Effect& effect() const { return effect_; }
    virtual void show() {}
    virtual void updateShow() {}
    /// 1 facing right, -1 left.
    virtual void faceChange(float) {}
    virtual void dispose() { remove(); }

protected:
    const logic::Effect& effect_;
    BattleRole& role_;
};

/// Null for effects that aren't visible.
vz::Ptr<BuffShow> createBuffEffect(const logic::Effect& effect, BattleRole& role);

}
