#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Shields, effects that change them, and stored damage.
namespace logic {
namespace {

/// Absorbs damage up to an amount, and can heal the target by it.
class EffectShield : public Effect
{
public:
    double amount = 0;

private:
    enum { HEALS, FIRST_CLASS_FLAG, OF_ATTACK = 9, VALUE, OF_HP };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_SHIELD);
    }

    void apply() override
    {
        amount = std::floor(args[OF_ATTACK] * get(source, UNIT_ATTR_ATTACK) + args[VALUE] +
                            args[OF_HP] * get(target, UNIT_ATTR_MAX_HP));
    }

    void OnShield(event::Shield& event) override
    {
        if (event.target != target || !isForSpellClass(event.casting->spell->clas, FIRST_CLASS_FLAG))
            return;
        battle->Track(event::BeforeShieldApply{this, event}); // other effects may change `event.damage` and `amount`
        const double hit = event.damage;
        event.damage = std::max(hit - amount, 0.0);
        amount = std::max(amount - hit, 0.0);
        const double absorbed = hit - event.damage;
        event.is_shield = true;
        if (args[HEALS] != 0) {
            const double bonus = get(source, UNIT_ATTR_GIVE_HEAL_MUL);
            const double reduction = get(target, UNIT_ATTR_GET_HEAL_MUL);
            target->Heal(std::ceil(absorbed * args[HEALS] * (1 + bonus - reduction)), source, casting, this);
        }
        if (amount <= 0)
            end();
    }
};

const Register shield = effectType<EffectShield>(16, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[0] < 0, "arg0 < 0"},
                       {arg[1] != 1 && arg[2] != 1 && arg[3] != 1 && arg[4] != 1, "arg1/2/3/4 no one is 1"},
                       {arg[9] < 0, "arg9 < 0"},
                       {arg[10] < 0, "arg10 < 0"},
                       {arg[11] < 0, "arg11 < 0"}},
                      report);
});

/// Base of effects that change a hit on a shield, or the shield itself. The shield must have the same source and
/// target.
class ShieldChange : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_SHIELD_APPLY);
    }

    void OnBeforeShieldApply(event::BeforeShieldApply& event) override
    {
        if (event.effect->target == target && event.effect->source == source)
            change(static_cast<EffectShield&>(*event.effect), event.event);
    }

    virtual void change(EffectShield& shield, event::Shield& hit) = 0;
};

/// Scales the damage to the shield.
class ScaledHit : public ShieldChange
{
    enum { FACTOR = 9 };

    void change(EffectShield&, event::Shield& hit) override { hit.damage *= args[FACTOR]; }
};

/// Scales the rest of the shield, once.
class ScaledShield : public ShieldChange
{
    enum { FACTOR = 9 };

    void change(EffectShield& shield, event::Shield&) override
    {
        shield.amount *= args[FACTOR];
        end();
    }
};

const Register hitScale = effectType<ScaledHit>(103, checkLasting);
const Register shieldScale = effectType<ScaledShield>(104, checkLasting);

/// Stores the damage that the target takes. In two of its modes, it releases a share of that later; a share below 0
/// heals. In the third, it adds an effect as soon as more is stored than a share of the source's hp.
class DamageStorage : public Effect
{
    enum { MODE, EFFECT, SHARE = 9, THRESHOLD = 9, EFFECT_OVER_THRESHOLD };
    enum { AFTER_SKILL, AFTER_ACTION, OVER_THRESHOLD };

    bool isFor(int mode) const { return args[MODE] == mode; }

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
        if (isFor(AFTER_SKILL))
            listen(EVENT_AFTER_CAST);
        if (isFor(AFTER_ACTION))
            listen(EVENT_AFTER_ACTION);
        if (isFor(OVER_THRESHOLD))
            listen(EVENT_BEFORE_ACTION); // each action of the target empties the storage
    }

    /// Another effect can come along with the storage, and ends with it. By the game's rules, only then is the
    /// beginning of a harmful storage shown.
    void apply() override
    {
        if (args[EFFECT] == 0)
            return;
        addEffectByEntry(args[EFFECT], target, source, casting, ei->level, this);
        const bool isHarmful = args[SHARE] > 0;
        if (isHarmful)
            env->showEffect(this);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.target != target)
            return;
        stored_ += event.damage;
        if (!isFor(OVER_THRESHOLD) || hasFired_ || stored_ <= args[THRESHOLD] * get(source, UNIT_ATTR_MAX_HP))
            return;
        hasFired_ = true;
        addEffectByEntry(args[EFFECT_OVER_THRESHOLD], target, source, casting, ei->level);
    }

    void release(double amount)
    {
        if (args[SHARE] > 0)
            target->Damage(amount, source, casting, this, {});
        else
            target->Heal(-amount, source, casting, this);
        stored_ = 0; // also drops the damage that this release has added
    }

    /// By the game's rules, only this release rounds down, and has no animation of its own.
    void OnAfterCast(event::AfterCast& event) override
    {
        if (isFor(AFTER_SKILL) && event.casting->source == source && event.casting->spell->clas == SPELL_CLASS_SKILL)
            release(std::floor(stored_ * args[SHARE]));
    }

    /// Releases the damage after each action of the source, except for the one in which the effect began. By the game's
    /// rules, this only works for effects whose duration counts these actions, too.
    void OnAfterAction(event::AfterAction& event) override
    {
        if (!isFor(AFTER_ACTION) || !isActionCounted(event.unit))
            return;
        release(std::ceil(stored_ * args[SHARE]));
        env->showEffect(this);
    }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        if (!isFor(OVER_THRESHOLD) || event.unit != target)
            return;
        stored_ = 0;
        hasFired_ = false;
    }

    void remove() override
    {
        const double amount = std::ceil(stored_ * args[SHARE]);
        stored_ = 0;
        const bool isHealing = args[SHARE] < 0; // stored damage is lost when the effect ends
        if (battle->BattleDone() || target->Died() || !isHealing)
            return;
        target->Heal(-amount, source, casting, this);
        env->showEffect(this);
    }

    double stored_ = 0;
    bool hasFired_ = false; // has passed the threshold since the target's last action began
};

const Register damageStorage = effectType<DamageStorage>(65, [](const EffectRow& row, const Resources::Report& report) {
    const double mode = row.arg[0];
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {mode != 0 && mode != 1 && mode != 2, "arg0 ~= 0/1/2"},
                       {mode == 2 && row.arg[10] <= 0, "arg10 <= 0"}},
                      report);
});
}
}
