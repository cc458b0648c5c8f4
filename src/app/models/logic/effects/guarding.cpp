#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that make a unit react to attacks, or intercept them.
namespace logic {
namespace {

/// Reflects damage after each direct hit that cost the target hp. The row can name another effect for the target, which
/// ends with this one, if not before.
class EffectRefelect : public Effect
{
    enum { CHANCE, FIRST_CLASS_FLAG, EFFECT = 5, IS_TRUE, OF_HIT = 9, VALUE, STRENGTH, CAP };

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
        if (!isHurt || !isForSpellClass(event.casting->spell->clas, FIRST_CLASS_FLAG) || !happen(args[CHANCE]))
            return;
        Unit* attacker = event.source;
        const bool isTrueDamage = args[IS_TRUE] == 1; // bonuses and reductions don't change it
        // By the game's rules, the unit that gave this effect counts as the source of the damage, whoever holds it.
        attacker->Damage(reflectedDamage(event), source, casting, this, {.skip_damage_layer = isTrueDamage});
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
        listen(EVENT_CAST_DONE);  // the attack has landed
        listen(EVENT_AFTER_CAST); // it is over, even if it was interrupted and has never landed
    }

    /// Draws whether the target steps in and takes this attack.
    bool stepsIn(const Casting& attack)
    {
        const bool isBusy = target->casting_ins || guarding_ != 0;
        const bool canRedirect = attack.spell->can_change == 1 && attack.mayChangeTarget(CHANGE_TARGET_ASSISTANCE);
        if (isBusy || attack.source->side == target->side || !canRedirect)
            return false;
        // By the game's rules, this is drawn first, even if the target is dead or can't act.
        if (!happen(args[CHANCE]))
            return false;
        // Guarding counts as casting the spell that gave this effect. So a silence for that spell prevents it, too.
        return !target->Died() && target->CanAction(casting->spell);
    }

    /// Lets the target take an enemy's casting in place of a teammate, the casting's `recipient`.
    void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget& event) override
    {
        Casting& attack = *event.casting;
        if (!stepsIn(attack))
            return;
        const bool hasGuard = attack.recipient; // then this second guard takes the attack over from the first
        if (!hasGuard)
            attack.recipient = teammateUnderAttack(attack);
        if (!attack.recipient)
            return battle->logBattle("[EFFECT ASSISTANCE NO TARGET]");
        attack.helper = target;
        attack.helper_effect = this;
        redirectToTarget(attack);
        guarding_ = attack.guid;
        addBonuses(attack);
    }

    /// The guard's bonuses only count for this casting. By the game's rules, those of a guard before it stay.
    void addBonuses(Casting& attack) const
    {
        attack.damage.scale += args[DAMAGE];
        constexpr double NO_SCALE = 0; // only adds the values
        attack.UpdateDelta(target, UNIT_ATTR_BLOCK_PROB, args[BLOCK], NO_SCALE);
        attack.UpdateDelta(target, UNIT_ATTR_ANTI_CRIT_PROB, args[ANTI_CRIT], NO_SCALE);
    }

    /// The unit at which the attack's first effect on enemies is aimed. Null if that is the target itself, or nobody.
    Unit* teammateUnderAttack(const Casting& attack) const
    {
        for (const EffectInfo* row : attack.effect_infos) {
            if (!aimsAtEnemies(row->target))
                continue;
            const Units aimedAt = battle->Select(row->target, attack.source);
            return aimedAt.empty() || aimedAt.front() == target ? nullptr : aimedAt.front();
        }
        return nullptr;
    }

    /// Makes the target take all effects of the attack that aim at enemies, and those that hit whom the first one hits.
    void redirectToTarget(Casting& attack) const
    {
        std::span<std::optional<Units>> rows = attack.makeRowLists(); // effects without a list keep their own targets
        for (size_t i = 0; i < rows.size(); ++i) {
            const int code = attack.effect_infos[i]->target;
            const bool followsFirst = code == SAME_AS_FIRST_ROW && rows[0]; // and the first one is redirected
            if (aimsAtEnemies(code) || followsFirst)
                rows[i] = Units{target};
        }
        attack.change_target = TargetChange{CHANGE_TARGET_ASSISTANCE, rows};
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
