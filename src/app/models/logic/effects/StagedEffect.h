#pragma once
#include "app/models/logic/Effect.h"

namespace logic {

/// Damage or healing in several stages. The casting adds the effect again for each of them.
class StagedEffect : public Effect
{
    void apply() final;
    void prepareNextStage();
    bool hasNewTargets() const;

    /// Healing returns this stage's share. Damage returns the whole, because `Unit::Damage` takes the share of it.
    virtual double amount(double share) = 0;
    virtual void deal(double amount, double share, bool isLast) = 0;

    size_t stage_ = 0;
    double variation_ = 1; // random factor, drawn at the first stage
};

}
