#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that make the holder's hits stronger by attributes of the two units.
namespace logic {
namespace {

class ExtraDamage : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
    }

    /// With duration 0 every hit of its own casting counts, whoever deals it; else every hit of the holder.
    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (ei->duration == 0 ? event.casting == casting : event.source == target)
            strengthen(event.damage, event.target);
    }

    virtual void strengthen(DamageDelta& damage, const Unit* struck) = 0;

protected:
    /// In proportion to an attribute, or by three bands of it.
    double scaleBy(const Unit* unit) const
    {
        const double value = get(unit, whole(args[1]));
        if (args[0] == 0)
            return value * args[9];
        if (args[0] != 1 || value < 0)
            return 0;
        if (value < args[2])
            return args[10];
        if (value >= args[2] && value < args[3])
            return args[11];
        return value >= args[3] && value <= args[4] ? args[12] : 0;
    }
};

class Effect8 : public ExtraDamage
{
    void strengthen(DamageDelta& damage, const Unit*) override { damage.layers[1].scale += scaleBy(target); }
};

class Effect9 : public ExtraDamage
{
    void strengthen(DamageDelta& damage, const Unit* struck) override { damage.layers[2].scale += scaleBy(struck); }
};

class Effect10 : public ExtraDamage
{
    void strengthen(DamageDelta& damage, const Unit*) override
    {
        damage.layers[2].value += get(target, whole(args[0])) * args[9];
    }
};

class Effect11 : public ExtraDamage
{
    void strengthen(DamageDelta& damage, const Unit* struck) override
    {
        double amount = get(struck, whole(args[0])) * args[9];
        if (args[8] != 0)
            amount = std::min(amount, get(target, UNIT_ATTR_ATTACK) * args[8]);
        damage.layers[2].value += amount;
    }
};

class Effect12 : public ExtraDamage
{
    void strengthen(DamageDelta& damage, const Unit* struck) override
    {
        const double own = get(target, whole(args[0])), other = get(struck, whole(args[0]));
        damage.layers[2].value += own > other ? (own - other) * args[9] : 0;
    }
};

bool checkScale(const EffectRow& row, const Resources::Report& report)
{
    return hasNone({{row.duration < 0, "duration < 0"}, {row.arg[0] != 0 && row.arg[0] != 1, "arg0 ~= 0 or 1"}},
                   report);
}

bool checkValue(const EffectRow& row, const Resources::Report& report)
{
    return hasNone({{row.duration < 0, "duration < 0"},
                    {row.arg[0] <= 0 || row.arg[0] > UNIT_ATTR_END, "arg0 invalid"},
                    {row.effect_type == 11 && row.arg[8] < 0, "arg8 < 0"},
                    {row.arg[9] < 0, "arg9 < 0"}},
                   report);
}

const Register byOwnState = effectType<Effect8>(8, checkScale);
const Register byStruckState = effectType<Effect9>(9, checkScale);
const Register byOwnValue = effectType<Effect10>(10, checkValue);
const Register byStruckValue = effectType<Effect11>(11, checkValue);
const Register byDifference = effectType<Effect12>(12, checkValue);

}
}
