#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"
#include <set>

/// Effects that protect the target.
namespace logic {
namespace {

/// Refuses control effects and debuffs.
class Immunity : public Effect
{
    enum { MAX_CONTROLS, MAX_DEBUFFS, CONTROL_CHANCE = 9, DEBUFF_CHANCE };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_CAN_ADD_EFFECT);
    }

    void OnCanAddEffect(event::CanAddEffect& event) override
    {
        const Effect* effect = event.effect;
        if (!effect || effect->target != target || effect->ei->duration <= 0)
            return;
        if ((effect->ei->isControl() && drawRefusal(args[MAX_CONTROLS], controls_, args[CONTROL_CHANCE])) ||
            (effect->ei->debuff == 1 && drawRefusal(args[MAX_DEBUFFS], debuffs_, args[DEBUFF_CHANCE])))
            event.effect = nullptr;
    }

    /// Whether to refuse an effect. `most` limits how many are refused: -1 none, 0 no limit.
    bool drawRefusal(double most, int& refused, double chance)
    {
        if (most == -1 || (most != 0 && refused >= most) || !happen(chance))
            return false;
        ++refused;
        return true;
    }

    int controls_ = 0, debuffs_ = 0;
};

const Register immunity = effectType<Immunity>(22, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[0] != -1 && !isChance(arg[9]), "arg9 not in (0,1]"},
                       {arg[1] != -1 && !isChance(arg[10]), "arg10 not in (0,1]"}},
                      report);
});

/// A hit that would kill the target leaves it some hp.
class Undying : public Effect
{
    enum { COOL_DOWN, MAXIMUM, CLEANS, PROTECTS, CHANCE = 9, KEPT_HP, ANGER = 12 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_UNIT_DIED);
        listen(EVENT_AFTER_ACTION);
    }

    /// Once the effect has prevented as many deaths as it can, it only protects until the end of the target's next
    /// action. By the game's rules, that is so even if `PROTECTS` names more actions.
    void OnAfterAction(event::AfterAction& event) override
    {
        if (event.unit != target)
            return;
        ++action_;
        const bool isUsedUp = args[MAXIMUM] != 0 && preventedDeaths_ >= args[MAXIMUM];
        if (isUsedUp)
            end();
    }

    void OnBeforeUnitDied(event::BeforeUnitDied& event) override
    {
        if (event.unit != target)
            return;
        if (action_ >= next_)
            preventDeath();
        else if (action_ <= protectedUntil_)
            target->Set(UNIT_ATTR_HP, kept_);
    }

    void preventDeath()
    {
        if (!happen(args[CHANCE]))
            return;
        protectedUntil_ = action_ + args[PROTECTS];
        next_ = action_ + args[COOL_DOWN];
        ++preventedDeaths_;
        kept_ = std::ceil(get(target, UNIT_ATTR_MAX_HP) * args[KEPT_HP]);
        target->Set(UNIT_ATTR_HP, kept_);
        target->AngerUpdate(args[ANGER], casting);
        if (args[CLEANS] == 1)
            target->ClearDebuff();
    }

    int action_ = 0; // the target's actions since the effect began
    int preventedDeaths_ = 0;
    double protectedUntil_ = 0, next_ = 0;
    double kept_ = 0;
};

const Register undying = effectType<Undying>(28, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[0] < 0, "arg0 < 0"},
                       {arg[1] < 0, "arg1 < 0"},
                       {!isChance(arg[9]), "arg9 not in (0,1]"},
                       {!isChance(arg[10]), "arg10 not in (0,1]"},
                       {arg[12] < 0, "arg12 < 0"}},
                      report);
});

/// The target dodges whole castings while it isn't casting itself, and casts a spell when it does so.
class IdleDodge : public Effect
{
    enum { SPELL, CHANCE = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_CAN_ADD_EFFECT);
    }

    void apply() override
    {
        spell_ = battle->GetSpellInfo(args[SPELL], ei->level);
        if (!spell_) {
            end();
            battle->logBattleError("effect96 spell info {} not found", numberText(args[SPELL]));
        }
    }

    void OnCanAddEffect(event::CanAddEffect& event) override
    {
        if (!event.effect || event.effect->target != target || !event.effect->casting->can_dodged)
            return;
        Casting& attack = *event.effect->casting;
        const bool isFirstEffect = tried_.insert(attack.guid).second; // one draw for each casting
        const bool isIdle = !target->casting_ins;
        if (!isFirstEffect || !isIdle || !happen(args[CHANCE]))
            return;
        // By the game's rules, dodging counts as an aux spell: what forbids the unit's own one forbids it, too.
        if (!target->CanAction(target->spell(SPELL_INDEX_AUX)))
            return;
        Casting::Dodge& dodge = attack.dodge(target);
        dodge.dodged = dodge.decided = true;
        battle->ActionCast(target, spell_);
    }

    SpellInfo* spell_ = nullptr;
    std::set<int> tried_; // castings
};

const Register idleDodge = effectType<IdleDodge>(96, checkLasting);

/// Only life links, instant kills and healing change the target's hp.
class Invincible : public Effect
{
    void apply() override { ++target->is_invincible; }
    void remove() override { --target->is_invincible; }
};

const Register invincible = effectType<Invincible>(99, checkLasting);

}
}
