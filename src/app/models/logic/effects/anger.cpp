#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that change a unit's anger or its team's energy.
namespace logic {
namespace {

class AngerEffect : public Effect
{
protected:
    void changeAnger(Unit* unit, double amount)
    {
        unit->AngerUpdate(amount, casting);
        if (amount != 0)
            env->showAttrChange(unit, UNIT_ATTR_ANGER, amount > 0, this);
    }
};

/// Changes the target's anger at once, and that of other units by a share of the amount.
class EffectChgAnger : public AngerEffect
{
    enum { OTHERS, AMOUNT = 9, SHARE };

    void apply() override
    {
        changeAnger(target, args[AMOUNT]);
        if (args[OTHERS] != 0)
            for (Unit* unit : battle->Select(whole(args[OTHERS]), source))
                changeAnger(unit, args[AMOUNT] * args[SHARE]);
    }
};

const Register atOnce = effectType<EffectChgAnger>(3, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault(
        {{row.duration != 0, "duration ~= 0"}, {row.arg[9] < -1000 || row.arg[9] > 1000, "arg9 not in [-1000,1000]"}},
        report);
});

/// Changes the target's anger at every n-th of its actions, and that of other units by a share of the real change.
class EffectCAOT : public AngerEffect
{
    enum { OTHERS, INTERVAL, AMOUNT = 9, SHARE };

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
        if (args[INTERVAL] != 0 && std::fmod(action, args[INTERVAL]) != 0)
            return;
        const double before = get(target, UNIT_ATTR_ANGER);
        changeAnger(target, args[AMOUNT]);
        if (args[OTHERS] == 0)
            return;
        // Happens even if there is no change to share, because it can draw random numbers: their order is part of the
        // fight.
        const Units others = battle->Select(whole(args[OTHERS]), source);
        const double real = get(target, UNIT_ATTR_ANGER) - before;
        if (real != 0)
            for (Unit* unit : others)
                changeAnger(unit, real * args[SHARE]);
    }

    int actions_ = 0;
};

const Register overTime = effectType<EffectCAOT>(6, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[1] < 0, "arg1 < 0"},
                       {arg[9] < -1000 || arg[9] > 1000, "arg9 not in [-1000,1000]"},
                       {arg[10] < -1000 || arg[10] > 1000, "arg10 not in [-1000,1000]"}},
                      report);
});

/// Absorbs a share of each hit, as long as the target has anger to pay for it.
class AngerShield : public Effect
{
    enum { WORTH, RATE };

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
        const double worth = args[WORTH], rate = args[RATE]; // 1000 anger absorb `worth` times the maximum hp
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

const Register angerShield = effectType<AngerShield>(80, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration <= 0, "duration error value <= 0 v:" + numberText(row.duration)},
                       {row.arg[1] < 0 || row.arg[1] > 1, fmt::format("args[2] error v={:f}", row.arg[1])}},
                      report);
});

/// Locks the team's energy; only ultimates still spend it.
class EnergyLock : public Effect
{
    void apply() override { ++target->team()->anger_lock; }
    void remove() override { --target->team()->anger_lock; }
};

const Register lock = effectType<EnergyLock>(85, checkLasting);

class TeamEnergy : public Effect
{
    enum { AMOUNT = 9 };

    void apply() override { target->team()->RecoverAnger(args[AMOUNT]); }
};

const Register energy = effectType<TeamEnergy>(91, checkInstant);

/// A chance to gain anger or energy after each casting of the target.
class GainByCasting : public Effect
{
    enum {
        CHANCE,
        FIRST_CLASS_FLAG, // four flags: for castings of basic attacks, aux spells, skills and ultimates
        AMOUNT = 9
    };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_CAST_DONE);
    }

    void OnCastDone(event::CastDone& event) override
    {
        if (event.casting->source != target || !isForSpellClass(event.casting->spell->clas, FIRST_CLASS_FLAG))
            return;
        if (ei->duration == 0) // an invalid row: the effect would only react to the casting that gave it
            return;
        if (happen(args[CHANCE]) && args[AMOUNT] != 0)
            gain(args[AMOUNT]);
    }

    virtual void gain(double amount) = 0;
};

class AngerByCasting : public GainByCasting
{
    void gain(double amount) override { target->AngerUpdate(amount, casting); }
};

class EnergyByCasting : public GainByCasting
{
    void gain(double amount) override { target->team()->RecoverAnger(amount); }
};

const Register angerByCasting = effectType<AngerByCasting>(108, checkBySpellClass);
const Register energyByCasting = effectType<EnergyByCasting>(109, checkBySpellClass);
}
}
