#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that change hits by who is hit, and by what happens around the hit.
namespace logic {
namespace {

constexpr int DIRECT_DAMAGE = 1;

bool isUnderControl(const Unit* unit)
{
    return std::any_of(unit->effects.begin(), unit->effects.end(),
                       [](const Effect* effect) { return effect->valid && effect->ei->control == 1; });
}

class DamageBonus : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
    }
};

/// By gender, else by vocation, of the unit hit.
class Effect45 : public DamageBonus
{
    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        constexpr int OVER_TIME = 4, REFLECTED = 18;
        const int type = event.effect->ei->effect_type;
        if (event.source == target && (type == DIRECT_DAMAGE || type == OVER_TIME || type == REFLECTED) &&
            (ei->duration != 0 || event.casting == casting))
            event.damage.layers[4].scale += bonusAgainst(event.target);
    }

    double bonusAgainst(const Unit* struck) const
    {
        if (args[0] != 0 && args[0] == struck->gender && (args[0] == GENDER_MAN || args[0] == GENDER_WOMAN))
            return args[12];
        switch (struck->vocation_id) {
        case VOCATION_ATTACK:
            return args[1];
        case VOCATION_DEFENCE:
            return args[2];
        case VOCATION_CONTROL:
            return args[4];
        case VOCATION_SUPPORT:
            return args[5];
        default:
            return 0;
        }
    }
};

const Register byKind = effectType<Effect45>(45, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    const bool isTooLow =
        std::any_of(arg.begin() + 1, arg.begin() + 6, [](double x) { return x < -1; }) || arg[12] < -1;
    return hasNone({{row.duration < 0, "duration error value < 0 v:" + numberText(row.duration)},
                    {arg[0] != 0 && arg[0] != 1 && arg[0] != 2, "arg0 ~= 0/1/2"},
                    {isTooLow, "arg1/2/3/4/5/12 not in [-1,...)"}},
                   report);
});

/// On a condition of the two units.
class Effect74 : public DamageBonus
{
    enum { HP_AT_LEAST, HP_AT_MOST, FACING_FRONT, HAS_MORE_HP, HAS_LESS_HP, STRUCK_AT_LEAST, STRUCK_AT_MOST };

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.source == target && holdsAgainst(event.target))
            event.damage.layers[5].scale += args[9];
    }

    bool holdsAgainst(const Unit* struck) const
    {
        const auto share = [&](const Unit* unit) { return get(unit, UNIT_ATTR_HP_PERCENT); };
        const auto hp = [&](const Unit* unit) { return get(unit, UNIT_ATTR_HP); };
        switch (whole(args[0])) {
        case HP_AT_LEAST:
            return share(target) >= args[10];
        case HP_AT_MOST:
            return share(target) <= args[10];
        case FACING_FRONT:
            return struck->col == target->col && struck->row == 0;
        case HAS_MORE_HP:
            return hp(struck) >= hp(target);
        case HAS_LESS_HP:
            return hp(struck) <= hp(target);
        case STRUCK_AT_LEAST:
            return share(struck) >= args[10];
        case STRUCK_AT_MOST:
            return share(struck) <= args[10];
        default:
            return false;
        }
    }
};

const Register onCondition = effectType<Effect74>(74, [](const EffectRow& row, const Resources::Report& report) {
    return hasNone({{row.duration <= 0, "duration error value <= 0 v:" + numberText(row.duration)}}, report);
});

/// Anger for a stronger casting.
class Effect77 : public Effect
{
    bool apply() override
    {
        if (get(target, UNIT_ATTR_ANGER) >= args[0]) {
            target->AngerUpdate(-args[0], casting);
            casting->damage.scale += args[9];
        }
        return false;
    }
};

const Register forAnger = effectType<Effect77>(77, [](const EffectRow& row, const Resources::Report& report) {
    return hasNone({{row.duration != 0, "duration error value < or > 0 v:" + numberText(row.duration)}}, report);
});

/// The source's hp for a stronger casting. It never pays with its life.
class Effect79 : public DamageBonus
{
    enum { OF_MAX_HP, OF_HP };

    bool apply() override
    {
        const double hp = get(source, UNIT_ATTR_HP);
        double cost = 0;
        if (args[0] == OF_MAX_HP)
            cost = get(source, UNIT_ATTR_MAX_HP) * args[9];
        else if (args[0] == OF_HP)
            cost = hp * args[9];
        else
            return false;
        if (cost >= hp)
            return false;
        source->Damage(cost, source, casting, this, {.skip_damage_layer = true});
        bought_ = cost * args[10];
        return false;
    }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.casting == casting)
            event.damage.layers[2].value += bought_;
    }

    double bought_ = 0;
};

const Register forHp = effectType<Effect79>(79, [](const EffectRow& row, const Resources::Report& report) {
    return hasNone({{row.duration != 0, "duration error value < or >  0 v:" + numberText(row.duration)},
                    {row.arg[9] >= 1 && row.arg[10] >= 1, "arg9 ans arg10 >= 1"}},
                   report);
});

/// Lengthens the control effects that the target holds.
class Effect87 : public Effect
{
    bool apply() override
    {
        constexpr int CONTROL = 2;
        if (args[0] == CONTROL)
            for (Effect* effect : target->effects)
                if (effect->valid && effect->ei->control == 1 && effect->ei->duration >= 1)
                    effect->duration += args[9];
        return false;
    }
};

const Register longerControl = effectType<Effect87>(87, checkInstant);

/// More for each casting that hits the same unit again.
class Effect90 : public DamageBonus
{
    struct Struck
    {
        int casting;
        double multiplier = 1;
        int increases = 0;
    };

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.source != source || event.effect->ei->effect_type != DIRECT_DAMAGE ||
            !isForClass(event.spell->clas, 2))
            return;
        const auto [found, isFirst] = struck_.try_emplace(event.target->guid, Struck{event.casting->guid});
        if (isFirst)
            return;
        Struck& struck = found->second;
        if (struck.casting != event.casting->guid) {
            struck.casting = event.casting->guid;
            if (args[10] <= 0 || struck.increases < args[10]) {
                struck.multiplier += args[9];
                ++struck.increases;
            }
        }
        event.damage.scale *= struck.multiplier;
    }

    std::map<int, Struck> struck_; // by unit
};

const Register again = effectType<Effect90>(90, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNone({{row.duration <= 0, "duration <= 0"},
                    {arg[2] == 0 && arg[3] == 0 && arg[4] == 0 && arg[5] == 0, "all of arg2/3/4/5 are 0"}},
                   report);
});

/// Against units under control.
class Effect93 : public DamageBonus
{
    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.source == target && isUnderControl(event.target))
            event.damage.scale *= 1 + args[9];
    }
};

const Register againstControlled = effectType<Effect93>(93, [](const EffectRow& row, const Resources::Report& report) {
    return hasNone({{row.duration < 0, "duration < 0"}}, report);
});

/// On hits that the holder takes, by how many units their row reaches.
class Effect95 : public DamageBonus
{
    bool apply() override { return false; }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.target != target || event.effect->ei->effect_type != DIRECT_DAMAGE)
            return;
        constexpr int ALL = 9;
        const int width = event.effect->ei->target % 1000 / 100;
        if (width != ALL && (width < 1 || width > 3))
            return battle->logBattleError("effect95 spell {} target invalid", event.effect->ei->entry);
        event.damage.change(args[6], args[width == ALL ? 3 : width - 1], 0);
    }
};

const Register byWidth = effectType<Effect95>(95, checkLasting);

/// May ignore more of the defence; one draw for all stages of a hit.
class Effect110 : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_EFFECT1_APPLY);
    }

    void OnBeforeEffect1Apply(event::BeforeEffect1Apply& event) override
    {
        if (event.source != target || event.target->side == target->side || ei->duration == 0 ||
            !isForClass(event.casting->spell->clas, 1))
            return;
        const auto [drawn, isFirst] = drawn_.try_emplace(event.effect->guid, false);
        if (isFirst)
            drawn->second = happen(args[0]);
        if (drawn->second)
            event.idm = std::max(0.0, event.idm + args[9]);
    }

    std::map<int, bool> drawn_; // by effect
};

const Register ignoresDefence = effectType<Effect110>(110, checkByClass);

}
}
