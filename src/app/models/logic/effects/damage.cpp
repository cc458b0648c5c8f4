/*
 * Turns the arguments of effect rows into lost hp or an outright kill. Each class works out its
 * own amount from `args` and the attributes of source and target, then passes it to the target's
 * `Damage`; the one that kills calls `KilledForce` instead. Most act when they are applied, but
 * damage over time waits for the target's actions and keeps counters and the source's values
 * between them. Each registration pairs a class with its effect number and a check of the row's
 * arguments.
 */
#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/effects/StagedEffect.h"
#include "app/models/logic/numbers.h"

/// Effects that deal damage.
namespace logic {
namespace {

/// The damage of an ordinary spell.
class EffectDamage : public StagedEffect
{
    // Positions in `args`, the same as the `arg` numbers in the check below: 2 to 6 are the
    // attribute parts, 9 and 10 the main formula.
    enum { SOURCE_ATTRIBUTE = 2, SOURCE_FACTOR, TARGET_ATTRIBUTE, TARGET_FACTOR, TARGET_CAP, STRENGTH = 9, VALUE };

    double totalAmount() override
    {
        const double attack = atLeastOne(get(source, UNIT_ATTR_ATTACK));
        const double defence = atLeastOne(get(target, UNIT_ATTR_DEFENCE));
        // The event starts with the source's own share. The formula below has to read it back from
        // the event, or the changes made by other effects would be lost.
        event::BeforeEffect1Apply event{source, target, casting, this, get(source, UNIT_ATTR_IGNORE_DEFENCE_MUL)};
        battle->Track(event); // effects may change the share of the defence that is ignored
        // The strength scales only what the defence lets through; the other parts are added
        // afterwards and ignore defence. With 400 left after defence, a strength of 1.5 and a
        // value of 50, the sum is 650 before the attribute parts.
        return damageAfterDefence(attack, defence, event.ignoredDefence) * args[STRENGTH] + args[VALUE] +
               partOfSource() + partOfTarget(attack);
    }

    double partOfSource() const
    {
        return args[SOURCE_ATTRIBUTE] > 0 ? get(source, whole(args[SOURCE_ATTRIBUTE])) * args[SOURCE_FACTOR] : 0;
    }

    double partOfTarget(double attack) const
    {
        // An attribute of 0 means that the row has no such part.
        if (args[TARGET_ATTRIBUTE] <= 0)
            return 0;
        const double part = get(target, whole(args[TARGET_ATTRIBUTE])) * args[TARGET_FACTOR];
        const double cap = attack * args[TARGET_CAP];
        // A cap of 0 means no limit. With an attack of 1000 and a cap factor of 2, a part of 5000
        // becomes 2000, while one of 1500 stays.
        return cap > 0 && cap < part ? cap : part;
    }

    /// `Unit::Damage` gets the damage of all stages, and takes this one's share of it.
    void deal(double total, const Stage& stage) override
    {
        target->Damage(total * stage.variation, source, casting, this,
                       {.stage_percent = stage.share, .crit = true, .block = true, .last_stage = stage.isLast});
    }
};

// The pairs hold a fault and its message. An attribute without a factor counts as a fault because
// its part would always be 0.
const Register damage = effectType<EffectDamage>(1, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration != 0, "duration ~= 0"},
                       {row.arg[1] != 0 && row.arg[1] != 1, "arg1 ~= 0 or 1"},
                       {row.arg[9] <= 0, "arg9 <= 0"},
                       {row.arg[2] != 0 && row.arg[3] == 0, "arg2 ~= 0 and arg3 == 0"},
                       {row.arg[4] != 0 && row.arg[5] == 0, "arg4 ~= 0 and arg5 == 0"}},
                      report);
});

/// Burning, bleeding or poison: damage at the start of the target's actions.
class EffectDOT : public Effect
{
    enum { INTERVAL, GROWTH, KIND, CHILD, CAP = 8, STRENGTH, VALUE, OF_HP };

    int GetHPChangeType() const override { return whole(args[KIND]); }

    void Listen() override
    {
        Effect::Listen();
        // `apply` deals no damage itself, so without this event there would be no hits.
        listen(EVENT_BEFORE_ACTION);
    }

    void apply() override
    {
        if (args[CHILD] != 0)
            addEffectByEntry(args[CHILD], target, source, casting, ei->level, this);
    }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        // `fmod` by 0 gives NaN, which is unequal to 0, so the effect would never hit.
        const double interval = args[INTERVAL] == 0 ? 1 : args[INTERVAL]; // 0 is invalid, and counts as 1
        // The unit is tested first, so that only the target's own actions are counted. The count
        // starts at 0: an interval of 2 hits on the first, third and fifth action.
        if (event.unit != target || std::fmod(actions_++, interval) != 0)
            return;
        // Attack, ignored defence and bonus are fixed here for all later hits, whatever happens to
        // the source. The target's defence and max hp are read anew each time.
        if (hits_ == 0) {
            attack_ = atLeastOne(get(source, UNIT_ATTR_ATTACK));
            ignoredDefence_ = get(source, UNIT_ATTR_IGNORE_DEFENCE_MUL);
            bonus_ = get(source, UNIT_ATTR_GIVE_DOT_MUL);
        }
        target->Damage(amount() * drawVariation(), source, casting, this, {.overTime = true});
        // Counted after the damage, because `amount` needs the number of earlier hits: the first
        // one has no growth yet.
        ++hits_;
    }

    /// The damage of the next hit. It grows from hit to hit, up to a multiple of the attack.
    double amount() const
    {
        const double defence = atLeastOne(get(target, UNIT_ATTR_DEFENCE)), maxHp = get(target, UNIT_ATTR_MAX_HP);
        const double basis =
            damageAfterDefence(attack_, defence, ignoredDefence_) * args[STRENGTH] + args[VALUE] + args[OF_HP] * maxHp;
        // With a basis of 100, a growth of 0.5 and no bonus, the hits are 100, 150 and 225. A cap
        // of 2 at an attack of 100 lowers the third to 200. The bonus falls under the cap, but the
        // random variation is applied after it.
        const double grown = basis * std::pow(1 + args[GROWTH], hits_) * (1 + bonus_);
        const double cap = args[CAP] * attack_;
        return args[CAP] != 0 && grown > cap ? cap : grown;
    }

    int hits_ = 0;
    double actions_ = 0;                                 // of the target
    double attack_ = 0, ignoredDefence_ = 0, bonus_ = 0; // the source's values at the first hit
};

// The duration must be positive, since the damage comes with later actions.
const Register damageOverTime = effectType<EffectDOT>(4, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {row.arg[0] <= 0, "arg0 <= 0"},
                       {row.arg[9] < 0, "arg9 < 0"},
                       {row.arg[10] < 0, "arg10 < 0"},
                       {row.arg[11] < 0 || row.arg[11] > 1, "arg11 not in [0,1]"}},
                      report);
});

/// Damage by an attribute of the source, of the target, or by their difference.
class DamageByAttribute : public Effect
{
    enum { BASIS, ATTRIBUTE, FACTOR = 9, MINIMUM };
    enum { BY_SOURCE, BY_TARGET, BY_DIFFERENCE };

    void apply() override
    {
        target->Damage(amount(whole(args[ATTRIBUTE])), source, casting, this, {.crit = true, .block = true});
    }

    double amount(int attribute) const
    {
        if (args[BASIS] == BY_SOURCE)
            return std::floor(get(source, attribute) * args[FACTOR]);
        if (args[BASIS] == BY_TARGET)
            return std::floor(get(target, attribute) * args[FACTOR]);
        if (args[BASIS] != BY_DIFFERENCE)
            return 0;
        const double own = get(source, attribute);
        const double least = std::floor(own * args[MINIMUM]); // dealt even if the target's value is higher
        // With 1000 against 800, a factor of 2 and a minimum of 0.1, this gives 400. Against 1500
        // the difference would give -1000, so the minimum of 100 is dealt.
        return std::max(std::floor((own - get(target, attribute)) * args[FACTOR]), least);
    }
};

const Register byAttribute =
    effectType<DamageByAttribute>(60, [](const EffectRow& row, const Resources::Report& report) {
        return hasNoFault({{row.duration != 0, "duration ~= 0"},
                           {row.arg[0] != 0 && row.arg[0] != 1 && row.arg[0] != 2, "arg0 ~= 0/1/2"},
                           {!isAttribute(row.arg[1]), "arg1 invalid"}},
                          report);
    });

/// Kills the target, whatever protects it, if its quality isn't too high.
class Death : public Effect
{
    enum { TOP_QUALITY };

    void apply() override
    {
        // A limit of 0 spares nobody. With a limit of 3, a target of quality 3 still dies and one
        // of quality 4 is spared.
        const bool isProtected = args[TOP_QUALITY] != 0 && target->quality > args[TOP_QUALITY];
        if (!isProtected) // the source is credited with the kill, and gets anger for it
            target->KilledForce(source, casting, {.need_stats = true, .need_anger = true});
    }
};

const Register death = effectType<Death>(61, checkInstant);

/// Damage that layers, bonuses and reductions don't change.
class TrueDamage : public Effect
{
    enum { KIND, SHARE = 9, OF_ATTACK };
    enum { SET_ON_CASTING = 1, TEAM_MAX_HP, MAX_HP, MAX_HP_IF_LETHAL };

    void apply() override
    {
        // If the casting has no amount set, no other branch matches and nothing is dealt.
        if (args[KIND] == SET_ON_CASTING && casting->trueDamage)
            deal(*casting->trueDamage);
        else if (args[KIND] == TEAM_MAX_HP)
            deal(target->team()->total_max_hp * args[SHARE]);
        else if (args[KIND] == MAX_HP || (args[KIND] == MAX_HP_IF_LETHAL && cappedShare() >= get(target, UNIT_ATTR_HP)))
            deal(cappedShare());
    }

    double cappedShare() const
    {
        // With 10000 max hp, a share of 0.2, an attack of 500 and a factor of 3, this is the
        // smaller of 2000 and 1500. Here a factor of 0 doesn't lift the limit, but makes the
        // amount 0.
        return std::min(get(target, UNIT_ATTR_MAX_HP) * args[SHARE], get(source, UNIT_ATTR_ATTACK) * args[OF_ATTACK]);
    }
    void deal(double amount) { target->Damage(amount, source, casting, this, {.skip_damage_layer = true}); }
};

const Register trueDamage = effectType<TrueDamage>(72, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration != 0, "duration ~= 0"},
                       {row.arg[0] != 1 && row.arg[0] != 2 && row.arg[0] != 3 && row.arg[0] != 4, "arg0 ~= 1/2/3/4"}},
                      report);
});
}
}
