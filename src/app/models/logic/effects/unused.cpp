#include "app/models/logic/EffectTypes.h"

/// Types without any work: their effects only last for their duration.
namespace logic {
namespace {

bool refuse(const EffectRow&, const Resources::Report& report)
{
    report("no use");
    return false;
}

const Register null = effectType<Effect>(0, checkInstant);

const Register reserved = effectType<Effect>(97, checkLasting);

/// Obsolete types. The tables still have rows of them, which are refused.
const Register retired[] = {
    effectType<Effect>(14, refuse), effectType<Effect>(15, refuse), effectType<Effect>(17, refuse),
    effectType<Effect>(20, refuse), effectType<Effect>(30, refuse), effectType<Effect>(31, refuse),
    effectType<Effect>(32, refuse), effectType<Effect>(37, refuse), effectType<Effect>(40, refuse),
    effectType<Effect>(42, refuse), effectType<Effect>(43, refuse), effectType<Effect>(64, refuse)};

}
}
