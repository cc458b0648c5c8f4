#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that move a unit's anger or its team's energy.
namespace logic {
namespace {

class AngerEffect : public Effect
{
protected:
    void change(Unit* unit, double amount)
    {
        unit->AngerUpdate(amount, casting);
        if (amount != 0)
            env->showAttrChange(unit, UNIT_ATTR_ANGER, amount > 0, this);
    }
};

/// At once; and others by a share of it.
class EffectChgAnger : public AngerEffect
{
    bool apply() override
    {
        change(target, args[9]);
        if (args[0] != 0)
            for (Unit* unit : battle->Select(whole(args[0]), source))
                change(unit, args[9] * args[10]);
        return false;
    }
};

const Register atOnce = effectType<EffectChgAnger>(3, [](const EffectRow& row, const Resources::Report& report) {
    return hasNone(
        {{row.duration != 0, "duration ~= 0"}, {row.arg[9] < -1000 || row.arg[9] > 1000, "arg9 not in [-1000,1000]"}},
        report);
});

/// At every n-th action of the holder; others by what it really gained or lost.
class EffectCAOT : public AngerEffect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_ACTION);
    }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        if (event.unit != target)
            return;
        const double action = actions_++;
        if (args[1] != 0 && std::fmod(action, args[1]) != 0)
            return;
        const double before = get(target, UNIT_ATTR_ANGER);
        change(target, args[9]);
        if (args[0] == 0)
            return;
        const Units others = battle->Select(whole(args[0]), source);
        const double real = get(target, UNIT_ATTR_ANGER) - before;
        if (real != 0)
            for (Unit* unit : others)
                change(unit, real * args[10]);
    }

    int actions_ = 0;
};

const Register overTime = effectType<EffectCAOT>(6, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNone({{row.duration <= 0, "duration <= 0"},
                    {arg[1] < 0, "arg1 < 0"},
                    {arg[9] < -1000 || arg[9] > 1000, "arg9 not in [-1000,1000]"},
                    {arg[10] < -1000 || arg[10] > 1000, "arg10 not in [-1000,1000]"}},
                   report);
});

/// Pays a share of each hit with anger.
class Effect80 : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_DAMAGE_TO_ANGER);
    }

    void OnDamageToAnger(event::DamageToAnger& event) override
    {
        if (event.target != target)
            return;
        const double maxHp = get(target, UNIT_ATTR_MAX_HP), anger = get(target, UNIT_ATTR_ANGER);
        const double worth = args[0], rate = args[1]; // 1000 anger buy so many times the maximum hp
        if (rate <= 0 || rate > 1 || worth <= 0 || event.damage <= 0)
            return;
        const double cost = event.damage * rate / worth / maxHp * 1000;
        if (anger > cost)
            event.damage *= 1 - rate;
        else
            event.damage -= anger / 1000 * maxHp * worth;
        target->AngerUpdate(-std::min(anger, cost), event.casting);
    }
};

const Register angerShield = effectType<Effect80>(80, [](const EffectRow& row, const Resources::Report& report) {
    return hasNone({{row.duration <= 0, "duration error value <= 0 v:" + numberText(row.duration)},
                    {row.arg[1] < 0 || row.arg[1] > 1, fmt::format("args[2] error v={:f}", row.arg[1])}},
                   report);
});

/// Freezes the team's energy; an ultimate still spends it.
class Effect85 : public Effect
{
    bool apply() override
    {
        ++target->team()->anger_lock;
        return false;
    }
    void remove() override { --target->team()->anger_lock; }
};

const Register lock = effectType<Effect85>(85, checkLasting);

class Effect91 : public Effect
{
    bool apply() override
    {
        target->team()->RecoverAnger(nullptr, args[9]);
        return false;
    }
};

const Register energy = effectType<Effect91>(91, checkInstant);

/// A gain by chance whenever a casting of the holder is done.
class GainByCasting : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_CAST_DONE);
    }

    void OnCastDone(event::CastDone& event) override
    {
        if (event.casting->source == target && ei->duration != 0 && isForClass(event.casting->spell->clas, 1) &&
            happen(args[0]) && args[9] != 0)
            gain(args[9]);
    }

    virtual void gain(double amount) = 0;
};

class Effect108 : public GainByCasting
{
    void gain(double amount) override { target->AngerUpdate(amount, casting); }
};

class Effect109 : public GainByCasting
{
    void gain(double amount) override { target->team()->RecoverAnger(nullptr, amount); }
};

const Register angerByCasting = effectType<Effect108>(108, checkByClass);
const Register energyByCasting = effectType<Effect109>(109, checkByClass);

}
}
