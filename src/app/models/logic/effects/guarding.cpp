#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that make a unit react to attacks, or intercept them.
namespace logic {
namespace {

/// Reflects damage after each direct hit that cost the target hp.
class EffectRefelect : public Effect
{
    enum { CHANCE, CLASSES, EFFECT = 5, IS_TRUE, OF_HIT = 9, VALUE, STRENGTH, CAP };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
    }

    int GetHPChangeType() const override { return HP_CHANGE_TYPE_REBOUND; }

    void apply() override
    {
        if (args[EFFECT] != 0)
            addEffectByEntry(args[EFFECT], target, source, casting, ei->level, this);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        const bool isHurt =
            event.target == target && event.effect->ei->effect_type == DIRECT_DAMAGE && event.hp_delta > 0;
        const bool isTrueDamage = args[IS_TRUE] == 1; // bonuses and reductions don't change it
        if (isHurt && isForClass(event.casting->spell->clas, CLASSES) && happen(args[CHANCE]))
            event.source->Damage(reflectedDamage(event), source, casting, this, {.skip_damage_layer = isTrueDamage});
    }

    double reflectedDamage(const event::AfterDamage& event) const
    {
        const double attack = atLeastOne(get(target, UNIT_ATTR_ATTACK));
        const double defence = atLeastOne(get(event.source, UNIT_ATTR_DEFENCE));
        const double strength = damageAfterDefence(attack, defence, get(target, UNIT_ATTR_IGNORE_DEFENCE_MUL));
        const double forWholeHit = args[VALUE] + strength * args[STRENGTH];
        // The hit can come in several stages. `hp_delta` is what this one has cost, and `stage_percent` its share.
        const double damage = event.hp_delta * args[OF_HIT] + forWholeHit * event.stage_percent;
        return args[CAP] != 0 ? std::min(damage, args[CAP] * get(event.source, UNIT_ATTR_MAX_HP)) : damage;
    }
};

const Register reflection = effectType<EffectRefelect>(18, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {!isChance(arg[0]), "arg0 not in (0,1]"},
                       {arg[1] != 1 && arg[2] != 1 && arg[3] != 1 && arg[4] != 1, "arg1/2/3/4 no one is 1"}},
                      report);
});

/// The target steps in for a teammate and takes an enemy's casting.
class Assistance : public Effect
{
    enum { CHANCE = 9, DAMAGE, BLOCK, ANTI_CRIT };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_CAST_SELECT_TARGET);
        listen(EVENT_CAST_DONE);
        listen(EVENT_AFTER_CAST);
    }

    /// Draws whether the target steps in, if it can.
    bool stepsIn(const Casting& attack)
    {
        const bool isBusy = target->casting_ins || guarding_ != 0;
        const bool canRedirect = attack.spell->can_change == 1 && attack.mayChangeTarget(CHANGE_TARGET_ASSISTANCE);
        if (isBusy || attack.source->side == target->side || !canRedirect)
            return false;
        return happen(args[CHANCE]) && !target->Died() && target->CanAction(casting->spell);
    }

    /// Lets the target take an enemy's casting in place of a teammate. Its bonuses only count for this casting.
    void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget& event) override
    {
        Casting& attack = *event.casting;
        if (!stepsIn(attack))
            return;
        const auto rows = interceptAttack(attack);
        if (!attack.recipient)
            return battle->logBattle("[EFFECT ASSISTANCE NO TARGET]");
        attack.helper = target;
        attack.helper_effect = this;
        attack.change_target = TargetChange{CHANGE_TARGET_ASSISTANCE, rows};
        guarding_ = attack.guid;
        attack.damage.scale += args[DAMAGE];
        constexpr double NO_SCALE = 0; // only adds the values
        attack.UpdateDelta(target, UNIT_ATTR_BLOCK_PROB, args[BLOCK], NO_SCALE);
        attack.UpdateDelta(target, UNIT_ATTR_ANTI_CRIT_PROB, args[ANTI_CRIT], NO_SCALE);
    }

    /// The unit that the attack would hit; null if there is none, or if it is the target itself.
    Unit* unitToGuard(int code, const Casting& attack) const
    {
        const Units aimedAt = battle->Select(code, attack.source);
        return aimedAt.empty() || aimedAt.front() == target ? nullptr : aimedAt.front();
    }

    /// Redirects all effects that aim at enemies to the target, and notes the guarded unit as the attack's `recipient`.
    std::span<std::optional<Units>> interceptAttack(Casting& attack)
    {
        const auto rows = attack.rowLists();
        for (size_t i = 0; i < rows.size(); ++i) {
            const int code = attack.effect_infos[i]->target;
            if (code == SAME_AS_FIRST_ROW) {
                if (rows[0])
                    rows[i] = Units{target};
            } else if (aimsAtEnemies(code)) {
                if (!attack.recipient)
                    attack.recipient = unitToGuard(code, attack);
                if (!attack.recipient)
                    break;
                rows[i] = Units{target};
            }
        }
        return rows;
    }

    void OnCastDone(event::CastDone& event) override { stopGuarding(event.casting); }
    void OnAfterCast(event::AfterCast& event) override { stopGuarding(event.casting); }
    void stopGuarding(const Casting* done)
    {
        if (done->guid == guarding_)
            guarding_ = 0;
    }

    int guarding_ = 0; // guid of the intercepted casting
};

const Register guard = effectType<Assistance>(62, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration <= 0, "duration <= 0"}, {!isChance(row.arg[9]), "arg9 not in (0,1]"}}, report);
});

/// The target doesn't act and has thorn effects, until a control effect hits it.
class Thorns : public Effect
{
    enum { FIRST_EFFECT = 1, LAST_EFFECT = 3 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_ADD_EFFECT);
    }

    void apply() override
    {
        if (target->hasControlEffect())
            return end();
        holds_ = true;
        ++target->is_bounce; // keeps it from acting
        for (size_t i = FIRST_EFFECT; i <= LAST_EFFECT; ++i)
            if (args[i] > 0)
                addEffectByEntry(args[i], target, source, casting, ei->level, this);
    }

    void OnAddEffect(event::AddEffect& event) override
    {
        if (event.effect->target == target && event.effect->ei->isControl())
            end();
    }

    void remove() override
    {
        if (holds_)
            --target->is_bounce;
    }

    bool holds_ = false;
};

const Register thorns = effectType<Thorns>(94, checkLasting);
}
}
