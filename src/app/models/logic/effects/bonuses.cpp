#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that change damage by the unit that is hit, or by what happens around the hit. Damage is computed in layers:
/// bonuses of one layer add up, those of different layers multiply. `DamageLayer` lists what each layer is for.
namespace logic {
namespace {

class DamageBonus : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
    }
};

/// Changes damage against a gender or, if that doesn't apply, against a vocation.
class DamageAgainstKind : public DamageBonus
{
    enum { GENDER, AGAINST_ATTACK, AGAINST_DEFENCE, AGAINST_CONTROL = 4, AGAINST_SUPPORT, AGAINST_GENDER = 12 };

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        const int type = event.effect->ei->effect_type;
        const bool isOfChangedType = type == DIRECT_DAMAGE || type == DAMAGE_OVER_TIME || type == REFLECTED_DAMAGE;
        const bool isForThisCasting = ei->duration != 0 || event.casting == casting; // without a duration only its own
        if (event.source == target && isOfChangedType && isForThisCasting)
            event.damage.layers[LAYER_TARGET].scale += bonusAgainst(event.target); // the layer for such bonuses
    }

    /// The bonus against the unit's gender or, if the row has none for it, the one against its vocation.
    double bonusAgainst(const Unit* struck) const
    {
        const bool isForGender = args[GENDER] == GENDER_MAN || args[GENDER] == GENDER_WOMAN;
        if (isForGender && args[GENDER] == struck->gender)
            return args[AGAINST_GENDER];
        switch (struck->vocation_id) {
        case VOCATION_ATTACK:
            return args[AGAINST_ATTACK];
        case VOCATION_DEFENCE:
            return args[AGAINST_DEFENCE];
        case VOCATION_CONTROL:
            return args[AGAINST_CONTROL];
        case VOCATION_SUPPORT:
            return args[AGAINST_SUPPORT];
        default:
            return 0;
        }
    }
};

const Register damageAgainstKind =
    effectType<DamageAgainstKind>(45, [](const EffectRow& row, const Resources::Report& report) {
        const auto& arg = row.arg;
        const bool isTooLow =
            std::any_of(arg.begin() + 1, arg.begin() + 6, [](double x) { return x < -1; }) || arg[12] < -1;
        return hasNoFault({{row.duration < 0, "duration error value < 0 v:" + numberText(row.duration)},
                           {arg[0] != 0 && arg[0] != 1 && arg[0] != 2, "arg0 ~= 0/1/2"},
                           {isTooLow, "arg1/2/3/4/5/12 not in [-1,...)"}},
                          report);
    });

/// Changes the damage that the target deals, on a condition of the two units.
class DamageDealtOnCondition : public DamageBonus
{
    enum { CONDITION, SCALE = 9, SHARE_OF_HP };
    enum {
        OWN_HP_AT_LEAST,
        OWN_HP_AT_MOST,
        STRUCK_IS_OPPOSITE,
        STRUCK_HAS_MORE_HP,
        STRUCK_HAS_LESS_HP,
        STRUCK_HP_AT_LEAST,
        STRUCK_HP_AT_MOST
    };

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.source == target && isConditionMet(event.target))
            event.damage.layers[LAYER_CONDITION].scale += args[SCALE];
    }

    bool isConditionMet(const Unit* struck) const
    {
        const auto share = [&](const Unit* unit) { return get(unit, UNIT_ATTR_HP_PERCENT); };
        const auto hp = [&](const Unit* unit) { return get(unit, UNIT_ATTR_HP); };
        switch (whole(args[CONDITION])) {
        case OWN_HP_AT_LEAST:
            return share(target) >= args[SHARE_OF_HP];
        case OWN_HP_AT_MOST:
            return share(target) <= args[SHARE_OF_HP];
        case STRUCK_IS_OPPOSITE: // in the front row of the same column
            return struck->col == target->col && struck->row == 0;
        case STRUCK_HAS_MORE_HP:
            return hp(struck) >= hp(target);
        case STRUCK_HAS_LESS_HP:
            return hp(struck) <= hp(target);
        case STRUCK_HP_AT_LEAST:
            return share(struck) >= args[SHARE_OF_HP];
        case STRUCK_HP_AT_MOST:
            return share(struck) <= args[SHARE_OF_HP];
        default:
            return false;
        }
    }
};

const Register onCondition =
    effectType<DamageDealtOnCondition>(74, [](const EffectRow& row, const Resources::Report& report) {
        return hasNoFault({{row.duration <= 0, "duration error value <= 0 v:" + numberText(row.duration)}}, report);
    });

/// Spends the target's anger to make the casting stronger.
class DamageForAnger : public Effect
{
    enum { COST, SCALE = 9 };

    void apply() override
    {
        if (get(target, UNIT_ATTR_ANGER) >= args[COST]) {
            target->AngerUpdate(-args[COST], casting);
            casting->damage.scale += args[SCALE];
        }
    }
};

const Register damageForAnger =
    effectType<DamageForAnger>(77, [](const EffectRow& row, const Resources::Report& report) {
        return hasNoFault({{row.duration != 0, "duration error value < or > 0 v:" + numberText(row.duration)}}, report);
    });

/// Spends the source's hp to make the casting stronger, but never all of it.
class DamageForHp : public DamageBonus
{
    enum { BASIS, SHARE = 9, FACTOR };
    enum { OF_MAX_HP, OF_HP };

    void apply() override
    {
        const double hp = get(source, UNIT_ATTR_HP);
        double cost = 0;
        if (args[BASIS] == OF_MAX_HP)
            cost = get(source, UNIT_ATTR_MAX_HP) * args[SHARE];
        else if (args[BASIS] == OF_HP)
            cost = hp * args[SHARE];
        else
            return;
        if (cost >= hp)
            return;
        source->Damage(cost, source, casting, this, {.skip_damage_layer = true});
        extraDamage_ = cost * args[FACTOR];
    }

    /// Every hit of the casting gets the damage for which the source has paid with hp.
    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.casting == casting)
            event.damage.layers[LAYER_BASE].value += extraDamage_;
    }

    double extraDamage_ = 0;
};

const Register damageForHp = effectType<DamageForHp>(79, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration != 0, "duration error value < or >  0 v:" + numberText(row.duration)},
                       {row.arg[9] >= 1 && row.arg[10] >= 1, "arg9 ans arg10 >= 1"}},
                      report);
});

/// Lengthens the control effects that the target holds.
class LongerControl : public Effect
{
    enum { KIND, ACTIONS = 9 };

    void apply() override
    {
        constexpr int LENGTHENS_CONTROL = 2; // the only kind so far
        if (args[KIND] != LENGTHENS_CONTROL)
            return;
        for (Effect* effect : target->effects)
            if (effect->valid && effect->ei->isControl() && effect->ei->duration >= 1)
                effect->duration += args[ACTIONS];
    }
};

const Register longerControl = effectType<LongerControl>(87, checkInstant);

/// More damage with each casting that hits the same unit again.
class RepeatedHitBonus : public DamageBonus
{
    enum { FIRST_CLASS_FLAG = 2, GROWTH = 9, MAXIMUM };

    struct Struck
    {
        int casting;
        double multiplier = 1;
        int increases = 0;
    };

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        // By the game's rules, the hits of the unit that gave this effect count, not those of the one that holds it.
        if (event.source != source || event.effect->ei->effect_type != DIRECT_DAMAGE ||
            !isForSpellClass(event.spell->clas, FIRST_CLASS_FLAG))
            return;
        const auto [found, isFirst] = struck_.try_emplace(event.target->guid, Struck{event.casting->guid});
        if (isFirst)
            return;
        Struck& struck = found->second;
        if (struck.casting != event.casting->guid) { // all hits of one casting get the same bonus
            struck.casting = event.casting->guid;
            increase(struck);
        }
        event.damage.scale *= struck.multiplier;
    }

    void increase(Struck& struck) const
    {
        const bool isLimited = args[MAXIMUM] > 0;
        if (isLimited && struck.increases >= args[MAXIMUM])
            return;
        struck.multiplier += args[GROWTH];
        ++struck.increases;
    }

    std::map<int, Struck> struck_; // by unit
};

const Register again = effectType<RepeatedHitBonus>(90, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[2] == 0 && arg[3] == 0 && arg[4] == 0 && arg[5] == 0, "all of arg2/3/4/5 are 0"}},
                      report);
});

class DamageAgainstControlled : public DamageBonus
{
    enum { SCALE = 9 };

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.source == target && event.target->hasControlEffect())
            event.damage.scale *= 1 + args[SCALE];
    }
};

const Register damageAgainstControlled =
    effectType<DamageAgainstControlled>(93, [](const EffectRow& row, const Resources::Report& report) {
        return hasNoFault({{row.duration < 0, "duration < 0"}}, report);
    });

/// Changes the damage that the target takes, by how many units the hit's effect row can reach.
class DamageTakenByAreaWidth : public DamageBonus
{
    enum { LAYER = 6 }; // the arguments before it: scales for rows that reach one, two, three and all units

    void apply() override {} // counts as a blow all the same

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.target != target || event.effect->ei->effect_type != DIRECT_DAMAGE)
            return;
        constexpr int ALL = 9, OF_ALL = 3;
        const int width = areaWidth(event.effect->ei->target);
        if (width != ALL && (width < 1 || width > 3))
            return battle->logBattleError("effect95 spell {} target invalid", event.effect->ei->entry);
        const double scale = width == ALL ? args[OF_ALL] : args[width - 1];
        event.damage.change(args[LAYER], scale);
    }
};

const Register damageTakenByAreaWidth = effectType<DamageTakenByAreaWidth>(95, checkLasting);

/// A chance that direct damage, effect type 1, ignores more of the defence. Drawn once for all stages of a hit.
class IgnoresDefence : public Effect
{
    enum { CHANCE, FIRST_CLASS_FLAG, SHARE = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_EFFECT1_APPLY);
    }

    void OnBeforeEffect1Apply(event::BeforeEffect1Apply& event) override
    {
        if (ei->duration == 0) // an invalid row: the effect would only count for the casting that gave it
            return;
        if (event.source != target || event.target->side == target->side ||
            !isForSpellClass(event.casting->spell->clas, FIRST_CLASS_FLAG))
            return;
        const auto [drawn, isFirst] = drawn_.try_emplace(event.effect->guid, false);
        if (isFirst)
            drawn->second = happen(args[CHANCE]);
        if (drawn->second)
            event.ignoredDefence = std::max(0.0, event.ignoredDefence + args[SHARE]);
    }

    std::map<int, bool> drawn_; // by effect
};

const Register ignoresDefence = effectType<IgnoresDefence>(110, checkBySpellClass);
}
}
