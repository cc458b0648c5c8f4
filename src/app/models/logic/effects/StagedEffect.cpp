#include "app/models/logic/effects/StagedEffect.h"
#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"

namespace logic {

/// Whether each stage chooses a new target.
bool StagedEffect::hasNewTargets() const
{
    constexpr size_t NEW_TARGETS = 1;
    return args[NEW_TARGETS] == 1;
}

/// Does one stage, and ends. If another one is due (`multistage`), the casting adds the effect again for it.
void StagedEffect::apply()
{
    const auto stages = ei->perdamage_delay;
    if (stage_ >= stages.size() || !stages[stage_].hasShare) { // no stage is left
        multistage = false;
        isBlow_ = false; // deals nothing, so it doesn't count in the player's combo
        return;
    }
    const double total = totalAmount(); // of all stages
    if (stage_ == 0)
        variation_ = drawVariation();
    const bool isLast = stage_ + 1 == stages.size() || hasNewTargets(); // for this target
    deal(total, {.share = stages[stage_].share, .variation = variation_, .isLast = isLast});
    ++stage_;
    end();
    prepareNextStage();
}

void StagedEffect::prepareNextStage()
{
    const auto stages = ei->perdamage_delay;
    multistage = stage_ < stages.size() && stages[stage_].hasDelay;
    if (multistage && hasNewTargets()) {
        const Units next = battle->Select(ei->target, source);
        multistage = !next.empty();
        if (multistage)
            target = next.front();
    }
    if (multistage)
        delay = whole(stages[stage_].delay);
}

}
