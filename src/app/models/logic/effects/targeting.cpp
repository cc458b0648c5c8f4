#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that redirect a unit's spells or hold it back, without stunning it.
namespace logic {
namespace {

/// The target's spells hit a unit that a target code selects.
class ChgTarget : public Effect
{
    enum { OF_STRIKE, OF_AUX, OF_SKILL, OF_SUPER };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_CAST_SELECT_TARGET);
    }

    double codeFor(int spellClass) const
    {
        switch (spellClass) {
        case SPELL_CLASS_STRIKE:
            return args[OF_STRIKE];
        case SPELL_CLASS_AUX:
            return args[OF_AUX];
        case SPELL_CLASS_SKILL:
            return args[OF_SKILL];
        case SPELL_CLASS_SUPER:
            return args[OF_SUPER];
        default:
            return 0;
        }
    }

    /// Each of a spell's effect rows has its own targets. Only those that hit one enemy get the new one. By the game's
    /// rules, this works for all spells, while a taunt only redirects those with `can_change`.
    void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget& event) override
    {
        // Its priority among the effects that redirect castings; 38 is this type's number.
        constexpr int PRIORITY = CHANGE_TARGET_38;
        Casting& started = *event.casting;
        const double code = codeFor(started.spell->clas);
        if (started.source != target || !started.mayChangeTarget(PRIORITY) || code <= 0)
            return;
        const Units chosen = battle->Select(whole(code), target);
        if (chosen.empty())
            return;
        std::span<std::optional<Units>> rows = started.makeRowLists(); // rows without a list keep their own targets
        for (size_t i = 0; i < rows.size(); ++i)
            if (const int own = started.effect_infos[i]->target; aimsAtEnemies(own) && areaWidth(own) == 1)
                rows[i] = Units{chosen.front()};
        started.change_target = TargetChange{PRIORITY, rows};
    }
};

const Register changeTarget = effectType<ChgTarget>(38, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration < 0, "duration < 0"},
                       {arg[0] == 0 && arg[1] == 0 && arg[2] == 0 && arg[3] == 0, "all of arg0/1/2/3 are 0"}},
                      report);
});

/// The target's spells hit the unit that taunts it.
class Taunt : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_CAST_SELECT_TARGET);
    }

    void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget& event) override
    {
        Casting& started = *event.casting;
        if (started.source == target && started.spell->can_change == 1 && !source->Died())
            started.redirectEnemyRows(source, CHANGE_TARGET_TAUNT);
    }
};

const Register taunt = effectType<Taunt>(49, checkLasting);

/// Shows the target larger or smaller.
class ChangeModelSize : public Effect
{
    enum { STEP, EACH_TURN, MAXIMUM };
    static constexpr double MOST = 2, LEAST = -0.5; // three times the usual size, and half of it

    bool growsEachTurn() const { return args[EACH_TURN] == 1; }

    void Listen() override
    {
        Effect::Listen();
        if (growsEachTurn())
            listen(EVENT_AFTER_ACTION);
    }

    double modelSize() const override { return enlargement_; }

    void apply() override
    {
        if (growsEachTurn())
            cap_ = std::min(cap_, args[MAXIMUM]);
        else
            enlarge();
    }

    /// Also called for targets that don't grow, when the effect's duration counts actions.
    void OnAfterAction(event::AfterAction& event) override
    {
        if (growsEachTurn() && event.unit == target)
            enlarge();
    }

    void enlarge()
    {
        enlargement_ += args[STEP];
        // Not `std::clamp`: a row can set the cap below `LEAST`.
        enlargement_ = enlargement_ > cap_ ? cap_ : std::max(enlargement_, LEAST);
    }

    void remove() override { enlargement_ = 0; }

    double enlargement_ = 0; // the share of the usual size that is added, or taken off below 0
    double cap_ = MOST;
};

const Register size = effectType<ChangeModelSize>(52, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration <= 0, "duration <= 0"}, {row.arg[1] != 0 && row.arg[1] != 1, "arg1 ~= 0/1"}},
                      report);
});

/// Adds effects to the target that last until it casts a skill or an ultimate.
class Curse : public Effect
{
    enum { UNTIL, FIRST_EFFECT, LAST_EFFECT = 3 };
    enum { UNTIL_SKILL, UNTIL_SUPER, UNTIL_EITHER };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_CAST);
    }

    void apply() override
    {
        for (size_t i = FIRST_EFFECT; i <= LAST_EFFECT; ++i)
            if (args[i] != 0)
                if (Effect* added = addEffectByEntry(args[i], target, source, casting, ei->level))
                    adopt(added); // it ends with the curse, if not before
    }

    /// Whether the curse ends when the target casts a spell of this class.
    bool endsBy(int spellClass) const
    {
        if (spellClass == SPELL_CLASS_SKILL)
            return args[UNTIL] == UNTIL_SKILL || args[UNTIL] == UNTIL_EITHER;
        if (spellClass == SPELL_CLASS_SUPER)
            return args[UNTIL] == UNTIL_SUPER || args[UNTIL] == UNTIL_EITHER;
        return false;
    }

    void OnBeforeCast(event::BeforeCast& event) override
    {
        if (event.unit == target && endsBy(event.casting->spell->clas))
            end();
    }
};

const Register curse = effectType<Curse>(56, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[0] != 0 && arg[0] != 1 && arg[0] != 2, "arg0 ~= 0/1/2"},
                       {arg[1] == 0 && arg[2] == 0 && arg[3] == 0, "all of arg1/2/3 are 0"}},
                      report);
});

/// The target charges: it doesn't act, and casts a spell at the end, unless damage or a control effect ends the charge.
class FocoEnergia : public Effect
{
    enum { SPELL = 1, TIMING, SHARE_OF_HP = 9, TIME };
    enum { BY_TURNS = 1, BY_SECONDS };

    void Listen() override
    {
        Effect::Listen();
        if (args[TIMING] == BY_TURNS) {
            listen(EVENT_BEFORE_ACTION);
            listen(EVENT_AFTER_ACTION);
        } else {
            listen(EVENT_TICK_UPDATE);
        }
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_ADD_EFFECT);
    }

    void apply() override
    {
        if (args[TIMING] == BY_SECONDS)
            endTick_ = battle->ticks + args[TIME] * LOGIC_FPS;
        damageToEnd_ = get(target, UNIT_ATTR_MAX_HP) * args[SHARE_OF_HP];
        ++target->is_foco_energia;
        target->Interrupt(INTERRUPT_STATE_RESET); // breaks off what it is casting, not the charge
    }

    void remove() override { --target->is_foco_energia; }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.target != target)
            return;
        damageToEnd_ -= event.damage;
        if (damageToEnd_ <= 0)
            end();
    }

    void OnAddEffect(event::AddEffect& event) override
    {
        if (event.effect->target == target && event.effect->ei->isControl())
            end();
    }

    void OnAfterAction(event::AfterAction& event) override
    {
        if (args[TIMING] == BY_TURNS && event.unit == target)
            ++turns_;
    }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        if (event.unit == target && turns_ == args[TIME])
            fire(CASTING_TYPE_ROUND);
    }

    double nextTick() const override { return endTick_ < battle->ticks ? NEVER : endTick_; }

    void OnTickUpdate(event::TickUpdate&) override
    {
        if (battle->ticks == endTick_)
            fire(CASTING_TYPE_OTHER);
    }

    void fire(int ctype)
    {
        SpellInfo* spell = battle->GetSpellInfo(args[SPELL], ei->level);
        if (!spell) {
            battle->logBattleError("[EFFECT TRIGGER CAST SPELL INFO NOT FOUND]: entry:{}", numberText(args[SPELL]));
            return;
        }
        end();
        battle->ActionCast(target, spell, ctype);
    }

    double endTick_ = 0;
    int turns_ = 0;
    double damageToEnd_ = 0; // how much more damage ends the charge
};

const Register charge = effectType<FocoEnergia>(58, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[1] == 0, "arg1 == 0"},
                       {arg[2] != 1 && arg[2] != 2, "arg2 ~= 1/2"},
                       {arg[10] == 0, "arg10 == 0"}},
                      report);
});
}
}
