#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that change attributes, and undo the change when they end. Each change belongs to one of the attribute's
/// layers, which are applied one after the other.
namespace logic {
namespace {

/// In these layers, all changes add up.
bool isSumLayer(double layer)
{
    return layer == 1 || layer == 2 || layer == 3;
}

/// In these, each change is an entry of its own: a percentage that doesn't add up with others.
bool isEntryLayer(double layer)
{
    return layer == 0 || layer == LAYER_PRODUCT;
}

/// A fixed change, made at once or in several steps at the next action starts of the fight.
class AttributeChange : public Effect
{
    enum { ATTRIBUTE, STEPS = 2, LAYER, SCALE = 9, VALUE };

    bool isGradual() const { return args[STEPS] != 0; }
    int attribute() const { return whole(args[ATTRIBUTE]); }

    void Listen() override
    {
        Effect::Listen();
        if (isGradual() && ei->duration != 0) // by the game's rules, a gradual change without a duration does nothing
            listen(EVENT_BEFORE_ACTION);
    }

    void apply() override
    {
        if (isGradual()) { // `OnBeforeAction` makes the steps
            stepsLeft_ = args[STEPS];
            return;
        }
        if (ei->duration == 0) { // only for this casting
            casting->UpdateDelta(target, attribute(), args[VALUE], args[SCALE]);
            return;
        }
        addStep();
        if (is_show && (args[SCALE] != 0 || args[VALUE] != 0))
            env->showAttrChange(target, attribute(), args[VALUE] > 0 || args[SCALE] > 0, this);
    }

    /// Makes one change, and notes how to undo it: an entry is removed, and what has added up is subtracted.
    void addStep()
    {
        if (!isSumLayer(args[LAYER]) && !isEntryLayer(args[LAYER]))
            return;
        const Layer changed = update(target, attribute(), args[VALUE], args[SCALE], args[LAYER]);
        if (changed.isEntry()) {
            entries_.push_back(changed);
        } else {
            scale_ += args[SCALE];
            value_ += args[VALUE];
        }
    }

    void OnBeforeAction(event::BeforeAction&) override
    {
        if (stepsLeft_ > 0) {
            addStep();
            --stepsLeft_;
        }
    }

    void remove() override
    {
        for (const Layer& entry : entries_)
            update(target, attribute(), 0, 0, entry); // removes it
        if (entries_.empty() && (scale_ != 0 || value_ != 0))
            update(target, attribute(), -value_, -scale_, args[LAYER]);
    }

    double stepsLeft_ = 0;
    double scale_ = 0, value_ = 0; // what has added up
    std::vector<Layer> entries_;
};

const Register fixed = effectType<AttributeChange>(13, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault(
        {{row.duration < 0, "duration < 0"},
         {!isAttribute(arg[0]), "arg0 invalid"},
         {!isSumLayer(arg[3]) && !isEntryLayer(arg[3]), "arg3 not in (1,2,3,99,0)"},
         {arg[9] < -1, "arg9 < -1"},
         {isEntryLayer(arg[3]) && (arg[10] != 0 || row.arg_add[1] != 0), "0 or 99 layer value(arg10) is 0"}},
        report);
});

/// A change that grows as the target's hp falls. It is computed anew at every hit, so healing only counts at the next
/// one.
class Bloodthirsty : public Effect
{
    enum { ATTRIBUTE, EXPONENT, SCALE = 9, VALUE };
    static constexpr int LAYER = 3;

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.target != target || args[ATTRIBUTE] == 0)
            return;
        undoChange();
        const double lost = std::max(0.0, 1 - get(target, UNIT_ATTR_HP_PERCENT)); // rounding may leave too much hp
        const bool isInfinite = lost == 0 && args[EXPONENT] < 0;
        const double factor = isInfinite ? 0 : std::pow(lost, args[EXPONENT]);
        scale_ = args[SCALE] * factor;
        value_ = args[VALUE] * factor;
        update(target, whole(args[ATTRIBUTE]), value_, scale_, LAYER);
    }

    void undoChange()
    {
        if (scale_ != 0 || value_ != 0)
            update(target, whole(args[ATTRIBUTE]), -value_, -scale_, LAYER);
    }

    void remove() override { undoChange(); }

    double scale_ = 0, value_ = 0;
};

const Register byLostHp = effectType<Bloodthirsty>(44, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration <= 0, "duration <= 0"}, {!isAttribute(row.arg[0]), "arg0 invalid"}}, report);
});

/// A change that lasts while the target's hp is low.
class AttributeWhileLowHp : public Effect
{
    enum { KIND, ATTRIBUTE, SHARE_OF_HP, SCALE = 9, VALUE };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_AFTER_HEAL);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.target == target)
            switchTo(get(target, UNIT_ATTR_HP_PERCENT) <= args[SHARE_OF_HP]);
    }
    void OnAfterHeal(event::AfterHeal& event) override
    {
        if (event.target == target)
            switchTo(get(target, UNIT_ATTR_HP_PERCENT) <= args[SHARE_OF_HP]);
    }

    void switchTo(bool on)
    {
        if (on == isOn_)
            return;
        isOn_ = on;
        const double sign = on ? 1 : -1;     // switching off undoes the change
        constexpr int CHANGES_ATTRIBUTE = 0; // the only kind so far
        if (args[KIND] == CHANGES_ATTRIBUTE)
            update(target, whole(args[ATTRIBUTE]), sign * args[VALUE], sign * args[SCALE]);
    }

    void remove() override { switchTo(false); }

    bool isOn_ = false;
};

const Register whileLowHp =
    effectType<AttributeWhileLowHp>(50, [](const EffectRow& row, const Resources::Report& report) {
        return hasNoFault({{row.duration <= 0, "duration <= 0"},
                           {row.arg[0] != 0, "arg0 ~= 0"},
                           {!isAttribute(row.arg[1]), "when arg0 == 0, arg1 invalid"}},
                          report);
    });

/// A change that depends on the number of living units on the target's side.
class AttributeByLivingUnits : public Effect
{
    enum { ATTRIBUTE }; // then a scale for each number of units, and a fixed value for each

    void Listen() override
    {
        Effect::Listen();
        if (ei->duration != 0) {
            listen(EVENT_DIED);
            listen(EVENT_REVIVE);
        }
    }

    Scaled changeFor(int count) const
    {
        if (count < 1 || count > TEAM_MAX_UNIT_SIZE)
            return {0, 0};
        return {args[count], args[TEAM_MAX_UNIT_SIZE + count]};
    }

    void apply() override
    {
        const Scaled change = changeFor(target->team()->live_unit_count);
        if (change.scale == 0 && change.value == 0)
            return;
        if (ei->duration == 0) { // counts for this casting only, and without the fixed value
            casting->UpdateDelta(target, whole(args[ATTRIBUTE]), 0, change.scale);
            return;
        }
        update(target, whole(args[ATTRIBUTE]), change.value, change.scale);
        applied_ = change;
        if (is_show)
            env->showAttrChange(target, whole(args[ATTRIBUTE]), change.scale > 0 || change.value > 0, this);
    }

    void OnDied(event::Died& event) override { updateChange(event.unit); }
    void OnRevive(event::Revive& event) override { updateChange(event.unit); }

    void updateChange(const Unit* unit)
    {
        const int living = target->team()->live_unit_count;
        const bool isOwnSide = unit->side == target->side;
        if (!isOwnSide || living == 0) // by the game's rules, the death of the last unit changes nothing
            return;
        const Scaled change = changeFor(living);
        update(target, whole(args[ATTRIBUTE]), change.value - applied_.value, change.scale - applied_.scale);
        applied_ = change;
    }

    void remove() override
    {
        if (applied_.scale != 0 || applied_.value != 0)
            update(target, whole(args[ATTRIBUTE]), -applied_.value, -applied_.scale);
    }

    Scaled applied_{0, 0};
};

const Register attributeByLivingUnits =
    effectType<AttributeByLivingUnits>(70, [](const EffectRow& row, const Resources::Report& report) {
        return hasNoFault({{row.duration < 0, "duration < 0"}, {!isAttribute(row.arg[0]), "arg0 invalid"}}, report);
    });

/// Changes an attribute of the target by its own value, and an attribute of other units by a share of that.
class SharedAttributeChange : public Effect
{
    enum { OTHERS, OWN_ATTRIBUTE, THEIR_ATTRIBUTE, LAYER, SCALE = 9, VALUE, FACTOR };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_DIED);
    }

    void apply() override
    {
        if (!isSumLayer(args[LAYER])) // an invalid row: the effect lasts, but does nothing
            return;
        const double amount = ownChange();
        if (amount == 0) // a valid row without anything to change: the effect ends
            return end();
        own_ = amount;
        theirs_ = amount * args[FACTOR];
        changeAttribute(target, whole(args[OWN_ATTRIBUTE]), own_);
        if (theirs_ != 0) {
            for (Unit* unit : others()) {
                changeAttribute(unit, whole(args[THEIR_ATTRIBUTE]), theirs_);
                changed_.push_back(unit);
            }
        }
    }

    /// By how much the target's attribute changes: by a share of its value, and by a fixed value. If one of these two
    /// is negative in the row, the attribute falls by their sum.
    double ownChange() const
    {
        const double amount = get(target, whole(args[OWN_ATTRIBUTE])) * std::fabs(args[SCALE]) + std::fabs(args[VALUE]);
        const bool isLoss = args[SCALE] < 0 || args[VALUE] < 0;
        return isLoss ? -amount : amount;
    }

    /// The other units that are changed: the targets of the casting's first effect row, or those that a target code
    /// selects.
    Units others() const
    {
        const bool areTargetsOfFirstRow = args[OTHERS] == SAME_AS_FIRST_ROW;
        return areTargetsOfFirstRow ? casting->targets_group[0] : battle->Select(whole(args[OTHERS]), source);
    }

    void changeAttribute(Unit* unit, int attribute, double by)
    {
        update(unit, attribute, by, 0, args[LAYER]);
        if (is_show)
            env->showAttrChange(unit, attribute, by > 0, this);
    }

    /// A unit's death ends the effects on it. This effect is only on the target, so it has to undo the change of the
    /// others itself.
    void OnDied(event::Died& event) override
    {
        for (size_t i = 0; i < changed_.size(); ++i) {
            if (changed_[i] == event.unit) {
                changed_.take(i);
                update(event.unit, whole(args[THEIR_ATTRIBUTE]), -theirs_, 0, args[LAYER]);
                return;
            }
        }
    }

    void remove() override
    {
        if (own_ != 0)
            update(target, whole(args[OWN_ATTRIBUTE]), -own_, 0, args[LAYER]);
        for (Unit* unit : changed_)
            update(unit, whole(args[THEIR_ATTRIBUTE]), -theirs_, 0, args[LAYER]);
    }

    double own_ = 0, theirs_ = 0;
    Units changed_;
};

const Register joint = effectType<SharedAttributeChange>(73, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration error value <= 0 v:" + numberText(row.duration)},
                       {arg[3] < 1 || arg[3] > 3, "args3 error: not in 1~3 v=" + numberText(arg[3])},
                       {arg[1] > UNIT_ATTR_END, "args1 error: args1 more than attr max v=" + numberText(arg[1])},
                       {arg[2] > UNIT_ATTR_END, "args2 error: args2 more than attr max v=" + numberText(arg[2])}},
                      report);
});
}
}
