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

bool hasNone(std::initializer_list<Fault> faults, const Resources::Report& report)
{
    for (const Fault& fault : faults) {
        if (fault.holds) {
            report(fault.text);
            return false;
        }
    }
    return true;
}

}
