/*
 * Two effects subscribe to battle events in Listen() and answer them with added effects or
 * castings, which they look up at their own level. The first works before its target's round
 * action: pause, then chance, then condition, and only then the answer. The second works after a
 * round, either from damage totals gathered through the damage and death events or from a round
 * number set in apply(). Both keep their progress in their own fields, so two instances don't
 * share pauses, totals or schedules. The constants in each class are positions in `args`, and the
 * registered check at its end tests the same positions as `arg`.
 */
#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that watch the fight round by round.
namespace logic {
namespace {

/// Checks a condition before the target's round action, and then adds effects or casts a spell instead.
class Detection : public Effect
{
    // LIMIT and MISSING are both position 10: an hp share when hp is compared, but the entry of an
    // effect when a missing effect is sought.
    enum { SOUGHT, BEFORE_ACTION, PAUSE, CASTS, FIRST_ENTRY, LAST_ENTRY = 8, CHANCE, LIMIT, MISSING = LIMIT };
    enum { WOUNDED_ALLY = 1, MISSING_EFFECT, OTHER_IS_MOST_WOUNDED };

    void Listen() override
    {
        Effect::Listen();
        if (args[BEFORE_ACTION] == 1)
            listen(EVENT_BEFORE_ROUND_ACTION);
    }

    void OnBeforeRoundAction(event::BeforeRoundAction& event) override
    {
        const int round = battle->round.round;
        const bool isPausing = args[PAUSE] != 0 && round < nextRound_;
        if (event.unit != target || isPausing)
            return;
        // The chance is drawn first, so a draw is also spent when the condition then fails.
        // Neither failure starts the pause, and the next round action tries again.
        if (!happen(args[CHANCE]) || !isConditionMet())
            return;
        // `|=` keeps a true value that another handler has already put into the event, even if
        // this cast fails.
        if (args[CASTS] == 0)
            addEffects();
        else
            event.insert_cast |= cast(); // the round action waits until the spell has been cast
        // With a pause of 2, an answer in round 3 sets 5: round 4 is skipped and round 5 is
        // checked again. The pause also starts when no effect was added or the cast failed.
        nextRound_ = round + args[PAUSE];
    }

    bool isConditionMet() const
    {
        if (args[SOUGHT] == WOUNDED_ALLY)
            return hasWoundedAlly();
        if (args[SOUGHT] == MISSING_EFFECT)
            return !hasEffect();
        if (args[SOUGHT] == OTHER_IS_MOST_WOUNDED)
            return share(target) > args[LIMIT] && isOtherMostWounded();
        return false;
    }

    double share(const Unit* unit) const { return get(unit, UNIT_ATTR_HP_PERCENT); }

    bool hasWoundedAlly() const
    {
        for (const Unit* unit : target->team()->units)
            if (unit && unit != target && !unit->Died() && share(unit) < args[LIMIT])
                return true;
        return false;
    }

    bool hasEffect() const
    {
        // An ended effect can still be in the list, hence the test of `valid`. Who added the
        // effect doesn't matter.
        for (const Effect* effect : target->effects)
            if (effect->valid && effect->ei->entry == args[MISSING])
                return true;
        return false;
    }

    // The target itself takes part. The comparison is strict, so of several units with the same
    // share the first in the list wins: a target at 0.5 loses to an equal ally before it, but not
    // to one after it.
    const Unit* mostWounded() const
    {
        const Unit* found = nullptr;
        for (const Unit* unit : target->team()->units)
            if (unit && !unit->Died() && (!found || share(unit) < share(found)))
                found = unit;
        return found;
    }

    bool isOtherMostWounded() const
    {
        // Null while an effect keeps the whole side off the board. The turns of such units still come, so the target
        // can be one of them.
        const Unit* lowest = mostWounded();
        return lowest && lowest != target;
    }

    void addEffects()
    {
        // Each entry selects its own units by its row, seen from the target. Entries that are 0 or
        // have no row are skipped.
        for (size_t i = FIRST_ENTRY; i <= LAST_ENTRY; ++i) {
            const EffectInfo* row = args[i] != 0 ? battle->GetEffectInfo(args[i], ei->level) : nullptr;
            if (row)
                for (Unit* unit : battle->Select(row->target, target))
                    addEffectByEntry(args[i], unit, target, casting, ei->level);
        }
    }

    /// Casts the first spell that exists. The target's round action waits for it.
    bool cast()
    {
        // Later entries only stand in for spells that don't exist. If the first existing one can't
        // be cast, no other is tried.
        for (size_t i = FIRST_ENTRY; i <= LAST_ENTRY; ++i)
            if (SpellInfo* spell = args[i] != 0 ? battle->GetSpellInfo(args[i], ei->level) : nullptr)
                return battle->ActionCast(target, spell);
        return false;
    }

    double nextRound_ = -1;
};

const Register detection = effectType<Detection>(35, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration < 0, "duration < 0"},
                       {arg[0] != 1 && arg[0] != 2 && arg[0] != 3, "arg0 ~= 1/2/3"},
                       {arg[1] != 1, "arg1 ~= 1"},
                       {arg[2] < 0, "arg2 < 0"},
                       {arg[3] != 0 && arg[3] != 1, "arg3 ~= 0/1"},
                       {arg[4] == 0 && arg[5] == 0 && arg[6] == 0 && arg[7] == 0, "all of arg4/5/6/7 are 0"},
                       {!isChance(arg[9]), "arg9 not in (0,1]"},
                       {arg[0] == 1 && !isChance(arg[10]), "when arg0 == 1, arg10 not in (0,1]"},
                       {arg[0] == 2 && arg[10] <= 0, "when arg0 == 2, arg10 <= 0"}},
                      report);
});

/// Casts a spell at the end of rounds: at the enemy that took the most damage in the round, or by a schedule.
class CastAtRoundEnd : public Effect
{
    enum { MODE, FIRST_ROUND, INTERVAL, SPELL = 9, FACTOR };
    enum { BY_DAMAGE = 1, BY_SCHEDULE };

    bool watchesDamage() const { return args[MODE] == BY_DAMAGE; }

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_ROUND);
        if (watchesDamage()) {
            listen(EVENT_DIED);
            listen(EVENT_AFTER_DAMAGE);
        }
    }

    void apply() override { nextRound_ = args[FIRST_ROUND]; }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        // Damage from this effect's latest casting is left out, so that its own spell doesn't
        // steer the next choice. Places count from 1, the array from 0.
        if (watchesDamage() && event.target->side != target->side && event.casting->guid != ownCasting_)
            taken_[event.target->place - 1] += event.damage;
    }

    void OnDied(event::Died& event) override
    {
        // A dead enemy loses its total, so whoever holds that place later in the round doesn't
        // inherit it.
        if (watchesDamage() && event.unit->side != target->side)
            taken_[event.unit->place - 1] = 0;
    }

    void OnAfterRound(event::AfterRound& event) override
    {
        if (watchesDamage()) {
            castAtMostDamaged();
        } else if (args[MODE] == BY_SCHEDULE && event.round == nextRound_) {
            // The round must match exactly: a first round of 2 and an interval of 3 give 2, 5, 8.
            // With an interval of 0 it casts only once.
            cast();
            nextRound_ += args[INTERVAL];
        }
    }

    void castAtMostDamaged()
    {
        size_t most = 0;
        // On a tie the lower place wins. If nobody was hurt, place 1 remains with 0 damage, and
        // the check below stops the cast.
        for (size_t i = 1; i < taken_.size(); ++i)
            if (taken_[i] > taken_[most])
                most = i;
        const double damage = taken_[most];
        // Cleared before the early return, so a round without a cast leaves nothing over for the
        // next.
        taken_.fill(0);
        Unit* unit = battle->team(target->OtherSide()).units[most];
        if (damage <= 0 || !unit)
            return;
        if (Casting* started = cast(unit)) {
            // For example, 1234 damage with a factor of 0.15 gives 185.1, rounded down to 185.
            started->trueDamage = std::floor(damage * args[FACTOR]);
            ownCasting_ = started->guid;
        }
    }

    // Returns null when no casting was started, so callers must check before using it. The
    // schedule passes no aim.
    Casting* cast(Unit* aim = nullptr)
    {
        if (args[SPELL] == 0)
            return nullptr;
        SpellInfo* spell = battle->GetSpellInfo(args[SPELL], ei->level);
        if (!spell)
            battle->logBattleError("[EFFECT TRIGGER CAST SPELL INFO NOT FOUND]: entry:{}", numberText(args[SPELL]));
        // By the game's rules, a stun or a silence doesn't stop this casting.
        return spell ? battle->ActionCastForce(target, spell, CASTING_TYPE_OTHER, aim) : nullptr;
    }

    std::array<double, TEAM_MAX_UNIT_SIZE> taken_{}; // in this round, by the enemy's place
    double nextRound_ = 0;
    int ownCasting_ = 0;
};

const Register castAtRoundEnd =
    effectType<CastAtRoundEnd>(71, [](const EffectRow& row, const Resources::Report& report) {
        return hasNoFault({{row.duration <= 0, "duration <= 0"},
                           {row.arg[0] != 1 && row.arg[0] != 2, "arg0 ~= 1/2"},
                           {row.arg[9] == 0, "arg9 == 0"}},
                          report);
    });
}
}
