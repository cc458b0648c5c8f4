#pragma once
#include "app/models/logic/Effect.h"

namespace logic {

/// Damage or healing in several stages. The casting adds the effect again for each of them.
class StagedEffect : public Effect
{
    bool apply() final;
    void prepareNextStage();

    /// Returns the whole amount, or only the stage's share for types that work it out themselves.
    virtual double amount(double share) = 0;
    virtual void deal(double amount, double share, bool isLast) = 0;

    size_t stage_ = 0;
    double variation_ = 1; // random factor, drawn at the first stage
};

}
