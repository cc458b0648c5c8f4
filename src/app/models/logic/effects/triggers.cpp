#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"
#include <set>

/// Effects that wait for an event on their target.
namespace logic {
namespace {

/// Adds effects to selected units and makes the target cast, on one of eight occasions.
class Trigger : public Effect
{
    enum {
        OCCASION,
        WHOM,
        SHARE_OF_HP = 3, // for occasions of the target's hp
        BY_STRIKE = 3,   // for hits: which spells count
        BY_AUX,
        BY_SKILL,
        FIRST_EFFECT,
        LAST_EFFECT = 8,
        CHANCE,
        SPELL
    };
    enum { HIT = 1, CRIT, KILL, SELF_DIED, LOST_HP, REMOVE, SHALLOW_GRAVE, HP_PERCENT_ONCE };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_CRIT);
        listen(EVENT_DIED);
    }

    bool isFor(int occasion) const { return args[OCCASION] == occasion; }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (isFor(HIT) && event.source == target && isEnabled(event.casting->spell->clas))
            fire();
        if (event.target != target)
            return;
        if (isFor(LOST_HP))
            checkLostHp();
        else if (isFor(SHALLOW_GRAVE))
            surviveHit(*event.casting);
        else if (isFor(HP_PERCENT_ONCE))
            checkLowHp();
    }

    /// Has a single chance to fire: the first time that the target's hp is low.
    void checkLowHp()
    {
        const bool isLow = get(target, UNIT_ATTR_HP_PERCENT) <= args[SHARE_OF_HP];
        if (hasFired_ || !isLow)
            return;
        hasFired_ = true; // even if the draw in `fire` fails
        fire();
    }

    /// Fires once each time that the target has lost so much hp.
    void checkLostHp()
    {
        if (get(target, UNIT_ATTR_HP_LOST_PERCENT) < args[SHARE_OF_HP])
            hasFired_ = false;
        else if (!hasFired_)
            hasFired_ = fire();
    }

    /// A last stand: a hit that would kill the target leaves it 1 hp instead. The first such hit makes it cast a spell.
    /// If this spell hits the target itself, that can kill it.
    void surviveHit(const Casting& attack)
    {
        if (get(target, UNIT_ATTR_HP) != 0 || attack.guid == ownCasting_)
            return;
        target->Set(UNIT_ATTR_HP, 1);
        if (!hasFired_)
            hasFired_ = fire();
    }

    bool isEnabled(int spellClass) const
    {
        return (spellClass == SPELL_CLASS_STRIKE && args[BY_STRIKE] == 1) ||
               (spellClass == SPELL_CLASS_AUX && args[BY_AUX] == 1) ||
               ((spellClass == SPELL_CLASS_SKILL || spellClass == SPELL_CLASS_SUPER) && args[BY_SKILL] == 1);
    }

    void OnCrit(event::Crit& event) override
    {
        if (isFor(CRIT) && event.source == target)
            fire();
    }

    void OnDied(event::Died& event) override
    {
        if ((isFor(KILL) && event.killer == target) || (isFor(SELF_DIED) && event.unit == target))
            fire();
    }

    void remove() override
    {
        if (isFor(REMOVE))
            fire();
    }

    /// Adds the row's effects, and lets the target cast its spell. False if the draw, the row or the casting has
    /// failed: then some occasions try everything again at the next hit.
    bool fire()
    {
        if (!happen(args[CHANCE]))
            return false;
        for (size_t i = FIRST_EFFECT; i <= LAST_EFFECT; ++i) {
            if (args[i] == 0)
                continue;
            if (args[WHOM] == 0) {
                battle->logBattleError("[EFFECT TRIGGER ERROR]: arg1 = 0");
                return false;
            }
            for (Unit* unit : battle->Select(whole(args[WHOM]), target))
                addEffectByEntry(args[i], unit, source, casting, ei->level);
        }
        return args[SPELL] == 0 || cast();
    }

    bool cast()
    {
        SpellInfo* spell = battle->GetSpellInfo(args[SPELL], ei->level);
        if (!spell) {
            battle->logBattleError("[EFFECT TRIGGER CAST SPELL INFO NOT FOUND]: entry:{}", numberText(args[SPELL]));
            return false;
        }
        // By the game's rules, a stun or a silence doesn't stop what the target casts when it survives a deadly hit.
        const Casting* started =
            isFor(SHALLOW_GRAVE) ? battle->ActionCastForce(target, spell) : battle->ActionCast(target, spell);
        if (started)
            ownCasting_ = started->guid;
        return started;
    }

    bool hasFired_ = false;
    int ownCasting_ = 0; // the last one that it started
};

const Register trigger = effectType<Trigger>(29, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration < 0, "duration < 0"}, {row.arg[0] <= 0 || row.arg[0] > 8, "arg0 <= 0 > 8"}},
                      report);
});

/// Moves its effects to newly chosen targets every few rounds or seconds.
class DectectTrigger : public Effect
{
    enum { WHOM, FIRST_EFFECT, LAST_EFFECT = 3, UNIT_OF_TIME, IN_TURN, FEW, WHOM_OF_FEW, INTERVAL = 9 };

    bool countsRounds() const { return args[UNIT_OF_TIME] == 0; }
    bool countsSeconds() const { return args[UNIT_OF_TIME] == 1; }
    bool takesEnemiesInTurn() const { return args[IN_TURN] != 0; }

    void Listen() override
    {
        Effect::Listen();
        if (countsRounds())
            listen(EVENT_AFTER_ROUND);
        if (countsSeconds())
            listen(EVENT_TICK_UPDATE);
        if (!takesEnemiesInTurn())
            listen(EVENT_DIED); // the row can choose others when only few units are left
    }

    void apply() override
    {
        next_ = countsRounds() ? battle->round.round + args[INTERVAL] : battle->ticks + args[INTERVAL] * LOGIC_FPS;
        code_ = args[WHOM];
        watchedSide_ = aimsAtEnemies(whole(args[WHOM])) ? target->OtherSide() : target->side;
        moveEffects();
    }

    void OnAfterRound(event::AfterRound& event) override
    {
        if (!countsRounds() || event.round + 1 != next_) // they move before the new round
            return;
        next_ += args[INTERVAL];
        moveEffects();
    }

    double nextTick() const override { return next_ < battle->ticks ? NEVER : next_; }

    void OnTickUpdate(event::TickUpdate&) override
    {
        if (!countsSeconds() || battle->ticks != next_)
            return;
        next_ += args[INTERVAL] * LOGIC_FPS;
        moveEffects();
    }

    void OnDied(event::Died&) override
    {
        if (!takesEnemiesInTurn() && battle->team(watchedSide_).live_unit_count <= args[FEW])
            code_ = args[WHOM_OF_FEW];
    }

    void moveEffects()
    {
        for (Effect* effect : placed_)
            effect->end();
        placed_.clear();
        const Units targets = takesEnemiesInTurn() ? nextEnemy() : battle->Select(whole(code_), target);
        for (size_t i = FIRST_EFFECT; i <= LAST_EFFECT; ++i)
            if (args[i] != 0)
                for (Unit* unit : targets)
                    if (Effect* effect = addEffectByEntry(args[i], unit, source, casting, ei->level))
                        placed_.push_back(effect);
    }

    /// The next living enemy in the order of places; after the last comes the first.
    Units nextEnemy()
    {
        const Team& enemies = battle->team(target->OtherSide());
        for (int step = 1; step <= TEAM_MAX_UNIT_SIZE; ++step) {
            const int index = (enemy_ + step) % TEAM_MAX_UNIT_SIZE;
            if (Unit* unit = enemies.units[index]; unit && !unit->Died()) {
                enemy_ = index;
                return {unit};
            }
        }
        return {};
    }

    double next_ = 0; // round or tick
    double code_ = 0; // target code
    int watchedSide_ = 0;
    int enemy_ = -1;
    std::vector<Effect*> placed_;
};

const Register monitor = effectType<DectectTrigger>(59, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[5] == 0 && arg[0] == 0, "arg0 == 0"},
                       {arg[1] == 0 && arg[2] == 0 && arg[3] == 0, "all of arg1/2/3 are 0"},
                       {arg[4] != 0 && arg[4] != 1, "arg4 ~= 0/1"},
                       {arg[9] == 0, "arg9 == 0"}},
                      report);
});

/// Adds an effect to the target while its hp is low.
class EffectWhileLowHp : public Effect
{
    enum { SHARE_OF_HP, EFFECT = 2 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_READY);
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_AFTER_HEAL);
    }

    void OnReady(event::Ready&) override { checkHp(); }
    void OnAfterDamage(event::AfterDamage& event) override
    {
        if (event.target == target)
            checkHp();
    }
    void OnAfterHeal(event::AfterHeal& event) override
    {
        if (event.target == target)
            checkHp();
    }

    void checkHp()
    {
        const bool isLow = get(target, UNIT_ATTR_HP_PERCENT) <= args[SHARE_OF_HP];
        if (isLow == isPlaced_)
            return;
        if (isLow && args[EFFECT] != 0)
            addEffectByEntry(args[EFFECT], target, source, casting, ei->level, this);
        else if (args[EFFECT] != 0)
            removeChildren();
        isPlaced_ = isLow;
    }

    void remove() override { isPlaced_ = false; }

    bool isPlaced_ = false;
};

const Register whileLowHp = effectType<EffectWhileLowHp>(101, checkLasting);

/// Adds an effect to enemies that the target's direct damage hits. One draw for each enemy and casting.
class WhenAttacking : public Effect
{
    enum { CHANCE, FIRST_CLASS_FLAG, EFFECT = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_DAMAGE);
        listen(EVENT_CAST_DONE);
    }

    void OnAfterDamage(event::AfterDamage& event) override
    {
        const bool isHitOnEnemy = event.source == target && event.target->side != target->side &&
                                  event.effect->ei->effect_type == DIRECT_DAMAGE;
        if (!isHitOnEnemy || !isForSpellClass(event.casting->spell->clas, FIRST_CLASS_FLAG))
            return;
        if (ei->duration == 0) // an invalid row: the effect would only react to the casting that gave it
            return;
        const bool isFirstHit = tried_.emplace(event.casting->guid, event.target->guid).second;
        if (isFirstHit && happen(args[CHANCE]))
            addEffectByEntry(args[EFFECT], event.target, source, casting, ei->level, this);
    }

    void OnCastDone(event::CastDone& event) override
    {
        std::erase_if(tried_, [&](const auto& pair) { return pair.first == event.casting->guid; });
    }

    std::set<std::pair<int, int>> tried_; // casting and unit
};

const Register whenAttacking = effectType<WhenAttacking>(106, checkBySpellClass);

/// Adds an effect to the target after each of its castings.
class WhenActing : public Effect
{
    enum { CHANCE, FIRST_CLASS_FLAG, EFFECT = 9 };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_CAST_DONE);
    }

    void OnCastDone(event::CastDone& event) override
    {
        if (event.casting->source != target || !isForSpellClass(event.casting->spell->clas, FIRST_CLASS_FLAG))
            return;
        if (ei->duration == 0) // an invalid row: the effect would only react to the casting that gave it
            return;
        // Rows without an effect draw, too: the order of the random numbers is part of the fight.
        const bool isDrawn = happen(args[CHANCE]);
        if (isDrawn && args[EFFECT] != 0)
            addEffectByEntry(args[EFFECT], target, source, casting, ei->level, this);
    }
};

const Register whenActing = effectType<WhenActing>(107, checkBySpellClass);
}
}
