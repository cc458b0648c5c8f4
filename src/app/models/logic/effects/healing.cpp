#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/effects/StagedEffect.h"
#include "app/models/logic/numbers.h"
#include <set>

/// Effects that heal.
namespace logic {
namespace {

/// The factor of healing: the healer's bonus less the healed unit's reduction.
double healingFactor(double bonus, double reduction)
{
    return std::max(0.0, 1 + bonus - reduction);
}

/// The healing of an ordinary spell.
class EffectHeal : public StagedEffect
{
    enum { OF_LOST_HP = 2, OF_ATTACK = 9, VALUE, OF_HP = 12 };

    double totalAmount() override
    {
        const double attack = get(source, UNIT_ATTR_ATTACK);
        const double factor = healingFactor(get(source, UNIT_ATTR_GIVE_HEAL_MUL), get(target, UNIT_ATTR_GET_HEAL_MUL));
        double hp = get(target, UNIT_ATTR_MAX_HP);
        if (args[OF_LOST_HP] == 1)
            hp -= get(target, UNIT_ATTR_HP);
        return (attack * args[OF_ATTACK] + args[VALUE] + hp * args[OF_HP]) * factor;
    }

    void deal(double total, const Stage& stage) override
    {
        target->Heal(total * stage.share * stage.variation, source, casting, this,
                     {.crit = true, .last_stage = stage.isLast});
    }
};

const Register heal = effectType<EffectHeal>(2, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration != 0, "duration ~= 0"},
                       {arg[2] != 0 && arg[2] != 1, "arg2 ~= 1 or 0"},
                       {arg[1] != 0 && arg[1] != 1, "arg1 ~= 0 or 1"}},
                      report);
});

/// Healing at the start of the target's actions.
class EffectHOT : public Effect
{
    enum { INTERVAL, GROWTH, OF_LOST_HP, OF_ATTACK = 9, VALUE, OF_HP };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_ACTION);
    }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        const double interval = args[INTERVAL] == 0 ? 1 : args[INTERVAL]; // 0 is invalid, and counts as 1
        if (event.unit != target || std::fmod(actions_++, interval) != 0)
            return;
        if (heals_ == 0) {
            attack_ = get(source, UNIT_ATTR_ATTACK);
            bonus_ = get(source, UNIT_ATTR_GIVE_HEAL_MUL);
        }
        target->Heal(amount() * drawVariation(), source, casting, this, {.overTime = true});
        ++heals_;
    }

    /// How much the target is healed this time. Each healing is stronger than the one before, by the share `GROWTH`.
    double amount() const
    {
        double hp = get(target, UNIT_ATTR_MAX_HP);
        if (args[OF_LOST_HP] == 1)
            hp -= get(target, UNIT_ATTR_HP);
        const double basis = attack_ * args[OF_ATTACK] + args[VALUE] + args[OF_HP] * hp;
        return basis * std::pow(1 + args[GROWTH], heals_) * healingFactor(bonus_, get(target, UNIT_ATTR_GET_HEAL_MUL));
    }

    double actions_ = 0; // of the target
    int heals_ = 0;
    double attack_ = 0, bonus_ = 0; // the source's values at the first healing
};

const Register healOverTime = effectType<EffectHOT>(5, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[0] <= 0, "arg0 <= 0"},
                       {arg[9] < 0, "arg9 < 0"},
                       {arg[10] < 0, "arg10 < 0"},
                       {arg[11] < 0 || arg[11] > 1, "arg11 not in [0,1]"}},
                      report);
});

/// Heals the target by a share of the damage that it deals, or that it takes.
class LifeSteal : public Effect
{
protected:
    enum { FIRST_CLASS_FLAG = 1, OF_DAMAGE = 9, OF_HP, VALUE };

    void steal(double damage, const Unit* enemy)
    {
        // By the game's rules, the enemy's reduction of healing counts here, not the target's own.
        const double factor = healingFactor(get(target, UNIT_ATTR_GIVE_HEAL_MUL), get(enemy, UNIT_ATTR_GET_HEAL_MUL));
        const double amount = damage * args[OF_DAMAGE] + get(target, UNIT_ATTR_MAX_HP) * args[OF_HP] + args[VALUE];
        target->Heal(std::ceil(amount * factor), target, casting, this);
    }

    /// With duration 0 it works for its own casting, otherwise for all castings of the flagged classes.
    bool isFor(const Casting& other) const
    {
        return ei->duration == 0 ? &other == casting : isForSpellClass(other.spell->clas, FIRST_CLASS_FLAG);
    }
};

class EffectVampire : public LifeSteal
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.source == target && event.target->side != target->side && isFor(*event.casting))
            steal(event.damage, event.target);
    }
};

constexpr int VAMPIRE = 7; // of the types with this check, the only one that heals by the damage

bool checkSteal(const EffectRow& row, const Resources::Report& report)
{
    const auto& arg = row.arg;
    const bool usesDamage = row.effect_type == VAMPIRE;
    const bool isForNone = arg[1] != 1 && arg[2] != 1 && arg[3] != 1 && arg[4] != 1;
    return hasNoFault({{row.duration < 0, "duration < 0"},
                       {isForNone && row.duration != 0, "arg1/2/3/4 no one is 1 and duration ~= 0"},
                       {usesDamage && arg[9] < 0, "arg9 < 0"},
                       {arg[10] < 0 || arg[10] > 1, "arg10 not in [0,1]"},
                       {arg[11] < 0, "arg11 < 0"}},
                      report);
}

const Register vampire = effectType<EffectVampire>(VAMPIRE, checkSteal);

class HealWhenHurt : public LifeSteal
{
    enum { BELOW_HP = 5, MAXIMUM };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_FINAL_DAMAGE); // comes when it is settled whether the hit kills: healing can't prevent that
    }

    void OnAfterFinalDamage(event::AfterFinalDamage& event) override
    {
        if (ei->duration == 0) // an invalid row: the effect would only react to the casting that gave it
            return;
        const bool isHurtByEnemy = event.target == target && event.source->side != target->side;
        if (!isHurtByEnemy || !isForSpellClass(event.casting->spell->clas, FIRST_CLASS_FLAG))
            return;
        const bool isTooHealthy = args[BELOW_HP] != 0 && get(target, UNIT_ATTR_HP_PERCENT) >= args[BELOW_HP];
        const bool isUsedUp = args[MAXIMUM] != 0 && heals_ >= args[MAXIMUM];
        if (isTooHealthy || isUsedUp)
            return;
        ++heals_;
        steal(event.damage, event.source);
    }

    int heals_ = 0;
};

const Register healWhenHurt = effectType<HealWhenHurt>(102, checkLasting);

/// Heals the target once after each of its spells that hit an enemy.
class HealAfterSpell : public LifeSteal
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_CAST_DONE);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.source == target && event.target->side != target->side && isFor(*event.casting))
            castings_.insert(event.casting->guid);
    }

    void OnCastDone(event::CastDone& event) override
    {
        if (castings_.contains(event.casting->guid))
            target->Heal(std::ceil(get(target, UNIT_ATTR_MAX_HP) * args[OF_HP] + args[VALUE]), target, casting, this);
    }

    std::set<int> castings_;
};

const Register healAfterSpell = effectType<HealAfterSpell>(105, checkSteal);

/// Heals selected units when the target dies.
class HealOnDeath : public Effect
{
    enum { WHOM, ATTRIBUTE, FACTOR = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_DIED);
    }

    void OnDied(event::Died& event) override
    {
        if (event.unit != target)
            return;
        const double amount = get(target, whole(args[ATTRIBUTE])) * args[FACTOR];
        const Units chosen = battle->Select(whole(args[WHOM]), target); // always, as it may draw random numbers
        if (amount > 0)
            for (Unit* unit : chosen)
                unit->Heal(amount, target, casting, this);
        end();
    }
};

const Register healOnDeath = effectType<HealOnDeath>(81, checkLasting);

class HealOnKill : public Effect
{
    enum { ATTRIBUTE = 1, FACTOR = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_DIED);
    }

    void OnDied(event::Died& event) override
    {
        if (ei->duration == 0 ? event.casting == casting : event.killer == target)
            target->Heal(get(event.unit, whole(args[ATTRIBUTE])) * args[FACTOR], target, casting, this);
    }
};

const Register healOnKill = effectType<HealOnKill>(82, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration < 0, "duration < 0"}}, report);
});

/// Heals a share of the maximum hp. No bonus or reduction changes it.
class TrueHeal : public Effect
{
    enum { KIND, SHARE = 9 };
    enum { OF_MAX_HP = 1 };

    void apply() override
    {
        if (args[KIND] == OF_MAX_HP)
            target->Heal(get(target, UNIT_ATTR_MAX_HP) * args[SHARE], source, casting, this,
                         {.is_exact = true, .last_stage = true});
    }
};

const Register trueHeal = effectType<TrueHeal>(86, [](const EffectRow& row, const Resources::Report& report) {
    if (!hasNoFault({{row.duration != 0, "duration ~= 0"}}, report))
        return false;
    hasNoFault({{row.arg[0] != 1, "arg0 ~= 1"}}, report); // reported, but the row stays valid
    return true;
});

/// Transfers hp from the source to the target. The source keeps at least 1.
class Transfusion : public Effect
{
    enum { SHARE = 9, FACTOR };

    void apply() override
    {
        env->showEffect(this); // by the game's rules, its animation plays twice: here, and with the healing's number
        const double given = std::min(get(source, UNIT_ATTR_MAX_HP) * args[SHARE], get(source, UNIT_ATTR_HP) - 1);
        const Hit hidden{.skip_damage_layer = true, // no bonus changes the amount, but shields may still absorb it
                         .last_stage = true,
                         .not_show_num = true,
                         .not_show_hit = true};
        source->Damage(given, source, casting, this, hidden);
        target->Heal(given * args[FACTOR], source, casting, this);
    }
};

const Register transfusion = effectType<Transfusion>(98, checkInstant);
}
}
