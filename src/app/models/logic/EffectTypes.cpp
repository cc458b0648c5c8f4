/*
 * Keeps one table of effect types, indexed by number. `Register` objects fill it and
 * `findEffectType` reads it. The checks below are shared by types: each lists its faults, and
 * `hasNoFault` reports the first that holds.
 */
#include "app/models/logic/EffectTypes.h"
#include <algorithm>
#include <stdexcept>

namespace logic {

namespace {

/// By number. An unused number has no `make`.
std::vector<EffectType>& types()
{
    // Built on the first call, so `Register` objects in other source files can use it during
    // static initialization, in whatever order they run.
    static std::vector<EffectType> types;
    return types;
}

}

const EffectType* findEffectType(int number)
{
    auto& all = types();
    return number >= 0 && number < std::ssize(all) && all[number].make ? &all[number] : nullptr;
}

Register::Register(int number, EffectType type)
{
    auto& all = types();
    // Never shrinks: number 5 in an empty table makes six places, and 0 to 4 stay without `make`.
    all.resize(std::max<size_t>(all.size(), number + 1));
    if (all[number].make)
        throw std::logic_error("two types of effects have the number " + std::to_string(number));
    all[number] = type;
}

bool hasNoFault(std::initializer_list<Fault> faults, const Resources::Report& report)
{
    // All conditions were evaluated when the list was built, so an earlier fault can't guard a
    // later one.
    for (const Fault& fault : faults) {
        if (fault.holds) {
            report(fault.text);
            return false;
        }
    }
    return true;
}

bool checkLasting(const EffectRow& row, const Resources::Report& report)
{
    return hasNoFault({{row.duration <= 0, "duration <= 0"}}, report);
}

bool checkInstant(const EffectRow& row, const Resources::Report& report)
{
    return hasNoFault({{row.duration != 0, "duration ~= 0"}}, report);
}

bool checkBySpellClass(const EffectRow& row, const Resources::Report& report)
{
    const auto& arg = row.arg;
    const bool isForAnySpell = arg[1] == 1 || arg[2] == 1 || arg[3] == 1 || arg[4] == 1;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {!isChance(arg[0]), "arg0 <= 0 or arg0 > 1"},
                       {!isForAnySpell, "arg1/2/3/4 no one is 1"}},
                      report);
}

}
