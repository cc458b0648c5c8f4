#pragma once
#include "app/models/logic/Effect.h"

namespace logic {

/// Damage or healing that comes in stages. Its casting adds it anew for each of them.
class StagedEffect : public Effect
{
    bool apply() final;
    void prepareNextStage();

    /// The whole amount, or only the stage's share when the type works that out by itself.
    virtual double amount(double share) = 0;
    virtual void deal(double amount, double share, bool isLast) = 0;

    size_t stage_ = 0;
    double fix_ = 1; // drawn at the first stage
};

}
