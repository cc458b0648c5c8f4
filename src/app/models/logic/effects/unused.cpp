#include "app/models/logic/EffectTypes.h"

/// Types without any work: their effects only last for their duration.
namespace logic {
namespace {

bool reportUnused(const EffectRow&, const Resources::Report& report)
{
    report("no use");
    return false;
}

const Register null = effectType<Effect>(0, checkInstant);

const Register reserved = effectType<Effect>(97, checkLasting);

/// Obsolete types. The tables still have rows of them, which are refused.
const Register retired[] = {
    effectType<Effect>(14, reportUnused), effectType<Effect>(15, reportUnused), effectType<Effect>(17, reportUnused),
    effectType<Effect>(20, reportUnused), effectType<Effect>(30, reportUnused), effectType<Effect>(31, reportUnused),
    effectType<Effect>(32, reportUnused), effectType<Effect>(37, reportUnused), effectType<Effect>(40, reportUnused),
    effectType<Effect>(42, reportUnused), effectType<Effect>(43, reportUnused), effectType<Effect>(64, reportUnused)};

}
}
