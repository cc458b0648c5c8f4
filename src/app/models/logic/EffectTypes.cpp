#include "app/models/logic/EffectTypes.h"

namespace logic {

namespace {

constexpr int TYPES = 111;

auto& types()
{
    static std::array<std::optional<EffectType>, TYPES> types;
    return types;
}

}

const EffectType* findEffectType(int number)
{
    return number >= 0 && number < TYPES && types()[number] ? &*types()[number] : nullptr;
}

Register::Register(int number, EffectType type)
{
    types().at(number) = type;
}

bool hasNoFault(std::initializer_list<Fault> faults, const Resources::Report& report)
{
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

bool checkByClass(const EffectRow& row, const Resources::Report& report)
{
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {!isChance(arg[0]), "arg0 <= 0 or arg0 > 1"},
                       {arg[1] != 1 && arg[2] != 1 && arg[3] != 1 && arg[4] != 1, "arg1/2/3/4 no one is 1"}},
                      report);
}

}
