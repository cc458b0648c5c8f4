#pragma once
#include "app/models/logic/Effect.h"

namespace logic {

/// Damage or healing in several stages. The casting adds the effect again for each of them.
class StagedEffect : public Effect
{
protected:
    struct Stage
    {
        double share;     // of the total amount
        double variation; // a random factor, the same for all stages
        bool isLast;      // for this target
    };

private:
    void apply() final;
    void prepareNextStage();
    bool hasNewTargets() const;

    /// The damage or healing of all stages together.
    virtual double totalAmount() = 0;
    virtual void deal(double total, const Stage& stage) = 0;

    size_t stage_ = 0;
    double variation_ = 1; // drawn at the first stage
};

}
