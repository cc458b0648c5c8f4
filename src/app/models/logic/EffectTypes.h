#pragma once
#include "app/models/logic/Resources.h"

namespace logic {

class Effect;

/// One of the 109 things that a spell can do.
struct EffectType
{
    Effect* (*make)() = nullptr;
    /// Whether a row of the type makes sense; says what doesn't. None = every row does.
    bool (*check)(const EffectRow& row, const Resources::Report& report) = nullptr;
};

/// Nothing for a number that no type has.
const EffectType* findEffectType(int number);

/// Stands once beside the type's class: `const Register shield(16, {make<Shield>, checkShield});`
struct Register
{
    Register(int number, EffectType type);
};

}
