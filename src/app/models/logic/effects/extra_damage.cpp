#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that strengthen the target's hits, depending on attributes of attacker and victim.
namespace logic {
namespace {

class ExtraDamage : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
    }

    /// Without a duration it strengthens every hit of its own casting, by any unit; otherwise every hit that its target
    /// deals.
    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        const Unit* struck = event.target; // the hit's target, not that of this effect
        const bool isStrengthened = ei->duration == 0 ? event.casting == casting : event.source == target;
        if (isStrengthened)
            strengthen(event.damage, struck);
    }

    virtual void strengthen(DamageDelta& damage, const Unit* struck) = 0;

protected:
    /// How much the hit grows by an attribute of this unit: in proportion to its value, or by a fixed scale for each of
    /// three ranges of the value.
    double scaleBy(const Unit* unit) const
    {
        enum {
            BY_RANGES,
            ATTRIBUTE,
            FIRST_END,
            SECOND_END,
            THIRD_END,
            FACTOR = 9,
            FIRST_SCALE,
            SECOND_SCALE,
            THIRD_SCALE
        };
        const double value = get(unit, whole(args[ATTRIBUTE]));
        if (args[BY_RANGES] == 0)
            return value * args[FACTOR];
        const bool isInvalidRow = args[BY_RANGES] != 1;
        if (isInvalidRow || value < 0) // the first range begins at 0
            return 0;
        if (value < args[FIRST_END])
            return args[FIRST_SCALE];
        if (value < args[SECOND_END])
            return args[SECOND_SCALE];
        return value <= args[THIRD_END] ? args[THIRD_SCALE] : 0; // the last range includes its end
    }
};

class ScaleByOwnAttribute : public ExtraDamage
{
    void strengthen(DamageDelta& damage, const Unit*) override { damage.layers[LAYER_SOURCE].scale += scaleBy(target); }
};

class ScaleByVictimAttribute : public ExtraDamage
{
    void strengthen(DamageDelta& damage, const Unit* struck) override
    {
        damage.layers[LAYER_BASE].scale += scaleBy(struck);
    }
};

constexpr int FROM_VICTIM = 11; // effect type

class DamageFromAttribute : public ExtraDamage
{
public:
    static bool check(const EffectRow& row, const Resources::Report& report)
    {
        return hasNoFault({{row.duration < 0, "duration < 0"},
                           {!isAttribute(row.arg[ATTRIBUTE]), "arg0 invalid"},
                           {row.effect_type == FROM_VICTIM && row.arg[CAP] < 0, "arg8 < 0"}, // others have no cap
                           {row.arg[FACTOR] < 0, "arg9 < 0"}},
                          report);
    }

protected:
    enum { ATTRIBUTE, CAP = 8, FACTOR };
};

class DamageFromOwnAttribute : public DamageFromAttribute
{
    void strengthen(DamageDelta& damage, const Unit*) override
    {
        damage.layers[LAYER_BASE].value += get(target, whole(args[ATTRIBUTE])) * args[FACTOR];
    }
};

class DamageFromVictimAttribute : public DamageFromAttribute
{
    void strengthen(DamageDelta& damage, const Unit* struck) override
    {
        double amount = get(struck, whole(args[ATTRIBUTE])) * args[FACTOR];
        if (args[CAP] != 0)
            amount = std::min(amount, get(target, UNIT_ATTR_ATTACK) * args[CAP]);
        damage.layers[LAYER_BASE].value += amount;
    }
};

class DamageFromDifference : public DamageFromAttribute
{
    void strengthen(DamageDelta& damage, const Unit* struck) override
    {
        const double own = get(target, whole(args[ATTRIBUTE])), other = get(struck, whole(args[ATTRIBUTE]));
        damage.layers[LAYER_BASE].value += own > other ? (own - other) * args[FACTOR] : 0;
    }
};

bool checkScale(const EffectRow& row, const Resources::Report& report)
{
    return hasNoFault({{row.duration < 0, "duration < 0"}, {row.arg[0] != 0 && row.arg[0] != 1, "arg0 ~= 0 or 1"}},
                      report);
}

const Register scaleByOwnAttribute = effectType<ScaleByOwnAttribute>(8, checkScale);
const Register scaleByVictimAttribute = effectType<ScaleByVictimAttribute>(9, checkScale);
const Register damageFromOwnAttribute = effectType<DamageFromOwnAttribute>(10, DamageFromAttribute::check);
const Register damageFromVictimAttribute =
    effectType<DamageFromVictimAttribute>(FROM_VICTIM, DamageFromAttribute::check);
const Register damageFromDifference = effectType<DamageFromDifference>(12, DamageFromAttribute::check);
}
}
