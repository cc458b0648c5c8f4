#pragma once
#include "app/models/logic/Effect.h"
#include "app/models/logic/Resources.h"
#include <initializer_list>

namespace logic {

/// A type of effects. To add one, derive its class from `Effect` in `effects` and register it there with the next
/// number; then `data/effects.py` gives it to spells.
struct EffectType
{
    Effect* (*make)(Arena& arena) = nullptr;
    /// Checks a table row of the type and reports what is wrong. Null: every row is valid.
    bool (*check)(const EffectRow& row, const Resources::Report& report) = nullptr;
};

/// Null for an unknown number.
const EffectType* findEffectType(int number);

/// Registers a type. To be written once, beside its class:
///     const Register direct = effectType<EffectDamage>(1, checkDirect);
struct Register
{
    Register(int number, EffectType type);
};

template<class Type>
Register effectType(int number, bool (*check)(const EffectRow&, const Resources::Report&) = nullptr)
{
    return {number, {[](Arena& arena) -> Effect* { return arena.make<Type>(); }, check}};
}

/// Whether a number is a probability above 0.
inline bool isChance(double x)
{
    return x > 0 && x <= 1;
}

/// Whether a row can name this attribute. `UNIT_ATTR_END` itself isn't one, but rows with it have always passed.
inline bool isAttribute(double id)
{
    return id > 0 && id <= UNIT_ATTR_END;
}

/// An error in a row, if `holds` is true.
struct Fault
{
    bool holds;
    std::string text;
};

/// Returns true when the row has none of these errors; otherwise reports the first one.
bool hasNoFault(std::initializer_list<Fault> faults, const Resources::Report& report);

/// Checks for types that only need a duration, or must not have one.
bool checkLasting(const EffectRow& row, const Resources::Report& report);
bool checkInstant(const EffectRow& row, const Resources::Report& report);
/// The same for types that last, and have a chance (`arg0`) to act at each spell of certain classes (`arg1` to `arg4`).
bool checkBySpellClass(const EffectRow& row, const Resources::Report& report);

}
