#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that change the damage of hits, mostly of those that the target takes. Damage is computed in layers: changes
/// of one layer add up, those of different layers multiply.
namespace logic {
namespace {

// Arguments of several types: four flags for the classes of spells whose damage they change, and the layer in which
// they change it.
constexpr size_t FIRST_CLASS_FLAG = 2, LAYER = 6;

bool isLayer(double layer)
{
    return layer == LAYER_PRODUCT || (layer >= 0 && layer <= MAX_DAMAGE_LAYER);
}

/// More or less damage, by chance and for a limited number of hits.
class CountedChange : public Effect
{
protected:
    enum { MODE, MAXIMUM, CHANCE = 9, SCALE, VALUE };

private:
    enum { UNLIMITED, LIMITED_EACH_ACTION, LIMITED };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
        if (args[MODE] == LIMITED_EACH_ACTION)
            listen(EVENT_AFTER_ACTION);
    }

    void apply() override
    {
        const bool isForAllSpells =
            std::all_of(&args[FIRST_CLASS_FLAG], &args[LAYER], [](double flag) { return flag == 1; });
        const bool isChange = args[SCALE] != 0 || args[VALUE] != 0;
        if (is_show && isChange && isForAllSpells) // the notice would be wrong if only some spells were changed
            showChangeNotice();
    }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (holderIn(event) == target && isForSpellClass(event.spell->clas, FIRST_CLASS_FLAG) && takeUse() &&
            happen(args[CHANCE]))
            event.damage.change(args[LAYER], args[SCALE], args[VALUE]);
    }

    /// Returns false when no use is left. A use counts even if the draw then fails.
    bool takeUse()
    {
        if (args[MODE] == UNLIMITED)
            return true;
        const bool isLimited = args[MODE] == LIMITED_EACH_ACTION || args[MODE] == LIMITED;
        if (!isLimited || uses_ >= args[MAXIMUM]) // an invalid mode allows no use
            return false;
        ++uses_;
        return true;
    }

    void OnAfterAction(event::AfterAction& event) override
    {
        if (args[MODE] == LIMITED_EACH_ACTION && event.unit == target)
            uses_ = 0;
    }

    /// The unit whose effects change the hit: the one that is hit, or the one that hits.
    virtual const Unit* holderIn(const event::BeforeDamage& event) const = 0;
    virtual void showChangeNotice() = 0;

    int uses_ = 0;
};

class DamageImmunity : public CountedChange
{
    const Unit* holderIn(const event::BeforeDamage& event) const override { return event.target; }
    void showChangeNotice() override
    {
        if (args[SCALE] == -1) // no notice is needed: every hit shows that it does no damage
            return;
        const bool takesLess = args[SCALE] < 0 || args[VALUE] < 0; // shown as a rise: the attribute reduces damage
        env->showAttrChange(target, UNIT_ATTR_GET_DMG_MUL, takesLess, this);
    }
};

class CountedBonus : public CountedChange
{
    const Unit* holderIn(const event::BeforeDamage& event) const override { return event.source; }
    void showChangeNotice() override
    {
        const bool dealsMore = args[SCALE] > 0 || args[VALUE] > 0;
        env->showAttrChange(target, BattleEnvironment::DAMAGE_DEALT, dealsMore, this);
    }
};

const Register immunity = effectType<DamageImmunity>(21, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault(
        {{row.duration <= 0, "duration <= 0"},
         {arg[0] != 0 && arg[0] != 1 && arg[0] != 2, "arg0 ~= 0/1/2"},
         {arg[1] < 0, "arg1 < 0"},
         {arg[2] != 1 && arg[3] != 1 && arg[4] != 1 && arg[5] != 1, "arg2/3/4/5 no one is 1"},
         {!isLayer(arg[6]), "arg6 not in [0,9] and arg6 ~= 99"},
         {!isChance(arg[9]), "arg9 not in (0,1]"},
         {arg[10] < -1, "arg10 < -1"},
         {arg[10] == 0 && arg[11] == 0 && row.arg_add[1] == 0 && row.arg_add[2] == 0, "all of arg10/11 are 0"}},
        report);
});

const Register counted = effectType<CountedBonus>(48, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[0] != 0 && arg[0] != 1 && arg[0] != 2, "arg0 ~= 0/1/2"},
                       {arg[1] < 0, "arg1 < 0"},
                       {arg[2] != 1 && arg[3] != 1 && arg[4] != 1 && arg[5] != 1, "arg2/3/4/5 no one is 1"},
                       {!isLayer(arg[6]), "arg6 damage layer invalid"},
                       {!isChance(arg[9]), "arg9 not in (0,1]"},
                       {arg[10] < -1, "arg10 < -1"}},
                      report);
});

/// Changes damage by how much the target has taken since the start of its last action.
class ByDamageTaken : public Effect
{
    enum { EXPONENT = 1, SCALE = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_BEFORE_ACTION);
    }

    bool isBuffVisible() const override { return tookNoDamage_; }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        if (event.unit != target)
            return;
        taken_ = 0;
        tookNoDamage_ = false;
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.target != target)
            return;
        taken_ += event.damage;
        tookNoDamage_ = event.damage == 0;
    }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.target != target)
            return;
        const double factor =
            taken_ == 0 && args[EXPONENT] < 0 ? 0 : std::pow(taken_ / get(target, UNIT_ATTR_MAX_HP), args[EXPONENT]);
        event.damage.layers[LAYER_CONDITION].scale += factor * args[SCALE];
    }

    double taken_ = 0;
    bool tookNoDamage_ = false; // the last hit did no damage
};

const Register byDamageTaken = effectType<ByDamageTaken>(51, checkLasting);

/// More or less damage on a condition.
class DamageTakenOnCondition : public Effect
{
    enum { CONDITION, SCALE = 9, SHARE_OF_HP };
    /// The first two compare the target's hp with a share of its maximum, the last two the attacker's hp with the
    /// target's.
    enum { HP_AT_LEAST, HP_AT_MOST, CRIT, ATTACKER_HP_AT_LEAST, ATTACKER_HP_AT_MOST };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
    }

    bool isConditionMet(const event::BeforeDamage& event) const
    {
        if (args[CONDITION] == HP_AT_LEAST)
            return get(target, UNIT_ATTR_HP_PERCENT) >= args[SHARE_OF_HP];
        if (args[CONDITION] == HP_AT_MOST)
            return get(target, UNIT_ATTR_HP_PERCENT) <= args[SHARE_OF_HP];
        if (args[CONDITION] == CRIT)
            return event.damage.crit > 0;
        if (args[CONDITION] == ATTACKER_HP_AT_LEAST)
            return get(event.source, UNIT_ATTR_HP) >= get(target, UNIT_ATTR_HP);
        return args[CONDITION] == ATTACKER_HP_AT_MOST && get(event.source, UNIT_ATTR_HP) <= get(target, UNIT_ATTR_HP);
    }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.target == target && isConditionMet(event))
            event.damage.layers[LAYER_CONDITION].scale += args[SCALE];
    }
};

const Register onCondition = effectType<DamageTakenOnCondition>(75, checkLasting);

/// The target takes over a part of the area damage that other units of its side take.
class AreaDamageShare : public Effect
{
    enum { SHARE = 9, EXTRA };
    static constexpr double NOT_SHARED = -1;

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AOE);
        listen(EVENT_CAST_DONE);
    }

    void OnAoe(event::Aoe& event) override
    {
        if (event.target == target || event.target->side != target->side)
            return;
        const auto [entry, isNew] = taken_.try_emplace(event.casting->guid, 0);
        if (isNew && !isShared(*event.casting, event.effect->ei))
            entry->second = NOT_SHARED;
        if (entry->second == NOT_SHARED)
            return;
        entry->second += event.damage * args[SHARE];
        event.damage *= 1 - args[SHARE];
        env->showEffect(this, {event.target});
    }

    /// Whether the damage of a casting is shared. Decided at its first hit.
    bool isShared(const Casting& area, const EffectInfo* row) const
    {
        return areaWidth(row->target) > 1 && area.IsTarget(target, row);
    }

    /// The casting's area damage is complete: the target takes its part of it.
    void OnCastDone(event::CastDone& event) override
    {
        const auto entry = taken_.find(event.casting->guid);
        if (entry == taken_.end() || entry->second == NOT_SHARED)
            return;
        const double amount = entry->second + entry->second * args[EXTRA];
        // Without anything to take, the entry stays. So later damage of this casting, such as poison, is shared as
        // well.
        if (amount <= 0)
            return;
        taken_.erase(entry);
        target->Damage(amount, event.casting->source, event.casting, this, {});
        env->showEffect(this);
    }

    std::map<int, double> taken_; // what the target takes over of each casting's damage, or `NOT_SHARED`
};

const Register areaDamageShare = effectType<AreaDamageShare>(76, checkLasting);

/// A change that grows or shrinks from round to round, counted from the first hit.
class RoundByRound : public Effect
{
    enum { SCALE = 9, GROWTH };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_DAMAGE);
    }

    /// The unit whose effects change the hit: the one that is hit, or the one that hits.
    virtual const Unit* holderIn(const event::BeforeDamage& event) const = 0;

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (holderIn(event) != target || !isForSpellClass(event.spell->clas, FIRST_CLASS_FLAG))
            return;
        const int now = battle->round.round;
        if (round_ != 0)
            grown_ += args[GROWTH] * (now - round_);
        round_ = now;
        event.damage.change(args[LAYER], args[SCALE] + grown_);
    }

    int round_ = 0;
    double grown_ = 0;
};

class DamageTakenByRound : public RoundByRound
{
    const Unit* holderIn(const event::BeforeDamage& event) const override { return event.target; }
};

class DamageDealtByRound : public RoundByRound
{
    const Unit* holderIn(const event::BeforeDamage& event) const override { return event.source; }
};

bool checkRoundByRound(const EffectRow& row, const Resources::Report& report)
{
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {!isLayer(row.arg[6]), "args6 error: args6 more than attr max v=" + numberText(row.arg[6])}},
                      report);
}

const Register damageTakenByRound = effectType<DamageTakenByRound>(78, checkRoundByRound);
const Register damageDealtByRound = effectType<DamageDealtByRound>(83, checkRoundByRound);

/// Adds an effect to every enemy that the target's casting has hurt.
class ArmourBreak : public Effect
{
    enum { EFFECT = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_CAST_DONE);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.source != target || event.effect->ei->effect_type != DIRECT_DAMAGE || event.damage <= 0 ||
            event.target->side == target->side)
            return;
        Units& hurt = hurt_[event.casting->guid];
        if (!hurt.contains(event.target))
            hurt.push_back(event.target);
    }

    void OnCastDone(event::CastDone& event) override
    {
        const auto found = hurt_.find(event.casting->guid);
        if (event.casting->source != target || found == hurt_.end())
            return;
        const Units hurt = found->second;
        hurt_.erase(found);
        for (Unit* unit : hurt)
            addEffectByEntry(args[EFFECT], unit, target, casting, ei->level);
    }

    std::map<int, Units> hurt_; // by casting
};

const Register armourBreak = effectType<ArmourBreak>(84, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration <= 0, "duration <= 0"}, {row.arg[9] == 0, "arg9 == 0"}}, report);
});
}
}
