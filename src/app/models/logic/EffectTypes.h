#pragma once
#include "app/models/logic/Effect.h"
#include "app/models/logic/Resources.h"
#include <initializer_list>

namespace logic {

/// One of the 109 things that a spell can do.
struct EffectType
{
    Effect* (*make)(Arena& arena) = nullptr;
    /// Whether a row of the type makes sense; says what doesn't. None = every row does.
    bool (*check)(const EffectRow& row, const Resources::Report& report) = nullptr;
};

/// Nothing for a number that no type has.
const EffectType* findEffectType(int number);

/// Stands once beside the type's class: `const Register direct = effectType<EffectDamage>(1, checkDirect);`
struct Register
{
    Register(int number, EffectType type);
};

template<class Type>
Register effectType(int number, bool (*check)(const EffectRow&, const Resources::Report&) = nullptr)
{
    return {number, {[](Arena& arena) -> Effect* { return arena.make<Type>(); }, check}};
}

/// A probability that isn't hopeless.
inline bool isChance(double x)
{
    return x > 0 && x <= 1;
}

/// A reason to refuse a row, if it holds.
struct Fault
{
    bool holds;
    std::string text;
};

/// For the checks of rows: true when none of the faults holds, else the first one is reported.
bool hasNone(std::initializer_list<Fault> faults, const Resources::Report& report);

/// The checks of types that ask for no more than a duration, or for none.
bool checkLasting(const EffectRow& row, const Resources::Report& report);
bool checkInstant(const EffectRow& row, const Resources::Report& report);
/// And of those that act by a chance, in the spell classes that are flagged.
bool checkByClass(const EffectRow& row, const Resources::Report& report);

}
