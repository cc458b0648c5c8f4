#include "app/models/logic/effects/StagedEffect.h"
#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"

namespace logic {

static constexpr size_t NEW_TARGETS = 1; // the argument that chooses a new target for every stage

bool StagedEffect::apply()
{
    const auto stages = ei->perdamage_delay;
    if (stage_ >= stages.size() || !stages[stage_].hasShare) {
        multistage = false;
        return true;
    }
    multistage = true;
    const double share = stages[stage_].share;
    const double whole = amount(share);
    if (stage_ == 0)
        variation_ = drawVariation();
    deal(variation_ * whole, share, stage_ + 1 == stages.size() || args[NEW_TARGETS] == 1);
    ++stage_;
    ineffective();
    prepareNextStage();
    return false;
}

void StagedEffect::prepareNextStage()
{
    const auto stages = ei->perdamage_delay;
    multistage = stage_ < stages.size() && stages[stage_].hasDelay;
    if (multistage && args[NEW_TARGETS] == 1) {
        const Units next = battle->Select(ei->target, source);
        multistage = !next.empty();
        if (multistage)
            target = next.front();
    }
    if (multistage)
        delay = whole(stages[stage_].delay);
}

}
