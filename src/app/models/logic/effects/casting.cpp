#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that make units cast spells, or that react to the target's own castings.
namespace logic {
namespace {

enum SpellKind { STRIKE = 1, AUX, SKILL, SUPER, AUX_OR_STRIKE };

SpellInfo* spellOfKind(const Unit* unit, double kind)
{
    if (kind == STRIKE)
        return unit->strike;
    if (kind == AUX)
        return unit->spell(SPELL_INDEX_AUX);
    if (kind == SKILL)
        return unit->spell(SPELL_INDEX_SKILL);
    return kind == SUPER ? unit->spell(SPELL_INDEX_SUPER) : nullptr;
}

/// Whether it is the aux spell of a unit's turns. Spells that effects cast can have the same class, but don't count
/// here.
bool isAuxOfTurn(const SpellInfo& spell)
{
    return spell.clas == SPELL_CLASS_AUX && spell.trigger == SPELL_TRIGGER_BY_ROUND;
}

/// A chance to cast again after the target's castings, or only after those that kill. Chance and damage shrink each
/// time.
class FollowUp : public Effect
{
    enum {
        ONLY_KILLS,
        AFTER_STRIKE,
        AFTER_AUX,
        AFTER_SKILL,
        AFTER_SUPER,
        FIRST_SPELL,
        AFTER_FIRST,
        SECOND_SPELL,
        AFTER_SECOND,
        DAMAGE,
        CHANCE,
        NEXT_CHANCE
    };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_AAR); // a casting is over, and the caster goes back
        listen(EVENT_DIED);
        listen(EVENT_BEFORE_DAMAGE);
    }

    // Whether something follows all castings, or only those that kill. With an invalid number, neither is so.
    bool followsAll() const { return args[ONLY_KILLS] == 0; }
    bool followsKills() const { return args[ONLY_KILLS] == 1; }

    void apply() override { chance_ = args[CHANCE]; }

    /// When the target's casting has killed a unit, another casting can follow it.
    void OnDied(event::Died& event) override
    {
        const bool isKillByCasting = event.killer == target && !event.overTime && event.casting;
        if (!followsKills() || !isKillByCasting || !countsKillsBy(*event.casting->spell))
            return;
        killingCasting_ = event.casting->guid;
        if (killingCasting_ != followUp_)
            factor_.reset(); // the first casting of a new chain, whose damage hasn't shrunk yet
    }

    /// Whether a kill by this spell counts: the row names the spell or its class. By the game's rules, the class of aux
    /// spells here includes those that effects cast; `kindOrEntryAfter` leaves them out.
    bool countsKillsBy(const SpellInfo& spell) const
    {
        return (args[AFTER_STRIKE] != 0 && spell.clas == SPELL_CLASS_STRIKE) ||
               (args[AFTER_AUX] != 0 && spell.clas == SPELL_CLASS_AUX) ||
               (args[AFTER_SKILL] != 0 && spell.clas == SPELL_CLASS_SKILL) ||
               (args[AFTER_SUPER] != 0 && spell.clas == SPELL_CLASS_SUPER) ||
               (args[FIRST_SPELL] != 0 && args[FIRST_SPELL] == spell.entry) ||
               (args[SECOND_SPELL] != 0 && args[SECOND_SPELL] == spell.entry);
    }

    bool mayBeFollowed(const Casting& done) const
    {
        if (followsKills())
            return done.guid == killingCasting_;
        // Extra castings aren't followed by more, or they would never end. Only the very first casting may be an extra
        // one: another effect has started it.
        const bool isExtra = done.trigger33;
        return followsAll() && (!isExtra || isFirst_);
    }

    /// After a casting of the target, starts another one by chance, even before the target has walked back.
    void OnAfterAar(event::AfterAar& event) override
    {
        const Casting& done = *event.casting;
        if (done.source != target || !mayBeFollowed(done))
            return;
        isFirst_ = false;
        SpellInfo* spell = spellAfter(*done.spell);
        if (!spell || !happen(chance_) || battle->BattleDone())
            return;
        if (Casting* next = battle->ActionCast(target, spell, done.ctype)) {
            // By the game's rules, extra basic attacks and what follows an aux spell bring no anger.
            if (spell->clas == SPELL_CLASS_STRIKE || done.spell->clas == SPELL_CLASS_AUX)
                next->not_recover_anger = true;
            next->trigger33 = true;
            followUp_ = next->guid;
            factor_ = factor_ ? *factor_ * args[DAMAGE] : args[DAMAGE];
        }
        chance_ *= args[NEXT_CHANCE];
    }

    /// What follows a spell: one of `SpellKind`, or the entry of a spell. 0 for nothing.
    double kindOrEntryAfter(const SpellInfo& done) const
    {
        if (args[AFTER_STRIKE] != 0 && done.clas == SPELL_CLASS_STRIKE)
            return args[AFTER_STRIKE];
        if (args[AFTER_AUX] != 0 && isAuxOfTurn(done))
            return args[AFTER_AUX];
        if (args[AFTER_SKILL] != 0 && done.clas == SPELL_CLASS_SKILL)
            return args[AFTER_SKILL];
        if (args[AFTER_SUPER] != 0 && done.clas == SPELL_CLASS_SUPER)
            return args[AFTER_SUPER];
        if (args[FIRST_SPELL] != 0 && args[FIRST_SPELL] == done.entry)
            return args[AFTER_FIRST];
        return args[SECOND_SPELL] != 0 && args[SECOND_SPELL] == done.entry ? args[AFTER_SECOND] : 0;
    }

    SpellInfo* spellAfter(const SpellInfo& done)
    {
        const double next = kindOrEntryAfter(done);
        if (next <= 0)
            return nullptr;
        if (next == AUX_OR_STRIKE) {
            SpellInfo* aux = target->spell(SPELL_INDEX_AUX);
            return aux && target->CanAux() ? aux : target->strike; // `CanAux` draws whether the aux spell is cast
        }
        if (next == STRIKE || next == AUX || next == SKILL || next == SUPER)
            return spellOfKind(target, next);
        SpellInfo* spell = battle->GetSpellInfo(next, ei->level);
        if (!spell)
            battle->logBattleError("[EFFECT CONTINUOUS CAST SPELL INFO NOT FOUND]: spell:entry:{}", numberText(next));
        return spell;
    }

    void OnBeforeDamage(event::BeforeDamage& event) override
    {
        if (event.casting->guid == followUp_)
            event.damage.scale *= factor_.value_or(1);
    }

    bool isFirst_ = true;    // no casting of the target has ended since the effect began
    int killingCasting_ = 0; // guid of the last casting that has killed a unit
    int followUp_ = 0;       // guid of the last extra casting
    std::optional<double> factor_;
    double chance_ = 0;
};

const Register continuous = effectType<FollowUp>(33, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault({{row.duration < 0, "duration < 0"},
                       {row.arg[0] != 0 && row.arg[0] != 1, "arg0 is not 0/1"},
                       {!isChance(row.arg[10]) && row.arg_add[1] == 0, "arg10 not in (0,1] and arg10_add == 0"}},
                      report);
});

/// Casts one of five spells at random. The arguments are rising bounds, not separate probabilities.
class RandomSpell : public Effect
{
    enum { OTHERWISE, FIRST_BOUND, LAST_BOUND = 7 }; // each bound with its spell behind it

    /// Draws a number from 0 to 0.99. Each spell is cast for the numbers above the bound before it, up to its own.
    void apply() override
    {
        const double percent = battle->althm.Intn(100);
        const double drawn = percent / 100;
        double entry = args[OTHERWISE], below = 0;
        for (size_t i = FIRST_BOUND; i <= LAST_BOUND; i += 2) {
            if (drawn > below && drawn <= args[i]) {
                entry = args[i + 1];
                break;
            }
            below = args[i];
        }
        if (SpellInfo* spell = battle->GetSpellInfo(entry, ei->level))
            battle->ActionCast(target, spell);
        else
            battle->logBattleError("[EFFECT RANDOM SPELL NOT FOUND]: spell:entry:{}, unit:guid:{}", numberText(entry),
                                   target->guid);
    }
};

const Register randomSpell = effectType<RandomSpell>(39, checkInstant);

/// Makes other units cast one of their own spells.
class OthersCast : public Effect
{
    enum { WHO, KIND };
    enum { LINKED_PARTNER = 101, SUMMONS = 102 };

    void apply() override
    {
        if (args[WHO] == 0)
            battle->logBattleError("[EFFECT CAST TARGET IS 0]: effect:entry:{}", ei->entry);
        else if (args[WHO] == SUMMONS)
            letSummonsCast();
        else if (args[WHO] == LINKED_PARTNER)
            letPartnerCast();
        else
            for (Unit* unit : battle->Select(whole(args[WHO]), target))
                cast(unit);
    }

    /// Makes a unit cast its spell of the row's kind: at `aim`, or at the targets that the spell selects. False if the
    /// unit has no such spell.
    bool cast(Unit* unit, Unit* aim = nullptr)
    {
        SpellInfo* spell = spellOfKind(unit, args[KIND]);
        if (spell)
            battle->ActionCast(unit, spell, CASTING_TYPE_OTHER, aim);
        return spell;
    }

    /// Makes the summoned units cast at the first unit that the target's own spell hit. If that one is dead, they
    /// choose for themselves.
    void letSummonsCast()
    {
        for (size_t i = 0; i < casting->effect_infos.size(); ++i) {
            if (casting->effect_infos[i]->effect_type != DIRECT_DAMAGE)
                continue;
            const Units& struck = casting->targets_group[i];
            if (struck.empty())
                return;
            Unit* aim = struck.front()->Died() ? nullptr : struck.front();
            for (int place = 1; place <= TEAM_MAX_UNIT_SIZE; ++place)
                if (Unit* unit = target->team()->at(place); unit && unit->caller == target)
                    cast(unit, aim);
            return;
        }
    }

    /// The first living partner in the target's life link that has such a spell casts it.
    void letPartnerCast()
    {
        for (const Effect* effect : target->effects) {
            if (!effect->valid || effect->ei->effect_type != LIFE_LINK)
                continue;
            for (Unit* partner : effect->linked())
                if (partner != target && !partner->Died() && cast(partner))
                    return;
            return;
        }
    }
};

const Register othersCast = effectType<OthersCast>(46, [](const EffectRow& row, const Resources::Report& report) {
    const double kind = row.arg[1];
    return hasNoFault({{row.duration != 0, "duration ~= 0"},
                       {row.arg[0] == 0, "arg0 == 0"},
                       {kind != 1 && kind != 2 && kind != 3 && kind != 4, "arg1 ~= 1/2/3/4"}},
                      report);
});

/// Adds effects to the first target after each of the target's castings.
class AfterCasting : public Effect
{
    enum {
        CHANCE,
        AFTER_STRIKE,
        AFTER_AUX,
        AFTER_SKILL,
        AFTER_SUPER,
        FIRST_SPELL, // each with its chance behind it
        LAST_SPELL = 9,
        EFFECT_OF_SPELLS = 11
    };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_AFTER_AAR); // a casting is over, and the caster goes back
    }

    void OnAfterAar(event::AfterAar& event) override
    {
        const Casting& done = *event.casting;
        if (ei->duration == 0) // only lives until its own casting is over; others that end meanwhile don't count
            return;
        const bool hasTarget = !done.targets_group.empty() && !done.targets_group[0].empty();
        if (done.source != target || !hasTarget)
            return;
        Unit* aim = done.targets_group[0].front();
        // One effect depends on the class of the spell. Another one follows certain spells, each with its own chance.
        const double effect = effectAfter(*done.spell);
        if (effect != 0 && happen(args[CHANCE]))
            addEffectByEntry(effect, aim, target, casting, ei->level);
        if (args[EFFECT_OF_SPELLS] == 0)
            return;
        for (size_t i = FIRST_SPELL; i <= LAST_SPELL; i += 2)
            if (args[i] == done.spell->entry && happen(args[i + 1]))
                addEffectByEntry(args[EFFECT_OF_SPELLS], aim, target, casting, ei->level);
    }

    /// The entry of the effect for a class of spells.
    double effectAfter(const SpellInfo& spell) const
    {
        if (spell.clas == SPELL_CLASS_STRIKE)
            return args[AFTER_STRIKE];
        if (isAuxOfTurn(spell))
            return args[AFTER_AUX];
        if (spell.clas == SPELL_CLASS_SKILL)
            return args[AFTER_SKILL];
        return spell.clas == SPELL_CLASS_SUPER ? args[AFTER_SUPER] : 0;
    }
};

const Register afterCasting = effectType<AfterCasting>(69, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    const bool hasEffect = arg[1] != 0 || arg[2] != 0 || arg[3] != 0 || arg[4] != 0;
    const auto isWrong = [&](size_t spell) { return arg[11] > 0 && arg[spell] != 0 && !isChance(arg[spell + 1]); };
    return hasNoFault({{row.duration < 0, "duration < 0"},
                       {hasEffect && !isChance(arg[0]), "arg0 not in (0,1]"},
                       {isWrong(5), "arg5/6 invalid"},
                       {isWrong(7), "arg7/8 invalid"},
                       {isWrong(9), "arg9/10 invalid"}},
                      report);
});

/// Replaces every n-th aux skill by another spell, which depends on the target's grade.
class ReplacedAux : public Effect
{
    /// Each pair has two numbers: which aux skill is the first to be replaced, and the interval.
    enum {
        FIRST_PAIR,
        SECOND_GRADE = 2, // from this grade on, the second pair counts
        SECOND_PAIR,
        THIRD_GRADE = 5,
        THIRD_PAIR,
        SPELL = 9
    };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_ACTION_AUX);
    }

    void apply() override
    {
        const double level = casting->spell->level; // by the game's rules, not the effect's own, `ei->level`
        spell_ = battle->GetSpellInfo(args[SPELL], level);
        size_t pair = FIRST_PAIR;
        if (target->grade >= args[THIRD_GRADE])
            pair = THIRD_PAIR;
        else if (target->grade >= args[SECOND_GRADE])
            pair = SECOND_PAIR;
        first_ = args[pair];
        interval_ = args[pair + 1];
        if (!spell_ || interval_ <= 0)
            end();
    }

    void OnBeforeActionAux(event::BeforeActionAux& event) override
    {
        if (event.unit != target)
            return;
        ++count_;
        if (count_ >= first_ && std::fmod(count_ - first_, interval_) == 0)
            event.spell = spell_;
    }

    SpellInfo* spell_ = nullptr;
    int count_ = 0;
    double first_ = 0, interval_ = 0;
};

const Register replacedAux = effectType<ReplacedAux>(89, [](const EffectRow& row, const Resources::Report& report) {
    if (!hasNoFault({{row.duration <= 0, "duration <= 0"}, {row.arg[9] <= 0, "arg9 <= 0"}}, report))
        return false;
    hasNoFault({{row.arg[2] > 0 && row.arg[4] <= 0, "arg2 > 0 and arg4 <= 0"}}, report);
    hasNoFault({{row.arg[5] > 0 && row.arg[7] <= 0, "arg5 > 0 and arg7 <= 0"}}, report);
    return true;
});

/// Casts its spells with some probability every second, after a pause; each time at a higher level.
class RandomEffect : public Effect
{
    enum { CHANCE, PAUSE, FIRST_SPELL, LAST_SPELL = 4, LEVEL = 10, LEVEL_STEP };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_TICK_UPDATE);
    }

    void apply() override {} // counts as a blow all the same

    /// The next full second after the pause. The battle can skip the ticks before it, in which `OnTickUpdate` does
    /// nothing.
    double nextTick() const override
    {
        const double since = std::max<double>(battle->ticks - lastTick_, args[PAUSE] * LOGIC_FPS);
        return lastTick_ + std::ceil(since / LOGIC_FPS) * LOGIC_FPS;
    }

    void OnTickUpdate(event::TickUpdate&) override
    {
        const int since = battle->ticks - lastTick_;
        if (since < args[PAUSE] * LOGIC_FPS || since % LOGIC_FPS != 0 || !happen(args[CHANCE]))
            return;
        lastTick_ = battle->ticks;
        const double level = args[LEVEL] + args[LEVEL_STEP] * count_++;
        for (size_t i = FIRST_SPELL; i <= LAST_SPELL; ++i)
            if (args[i] != 0)
                if (SpellInfo* spell = battle->GetSpellInfo(args[i], level))
                    battle->ActionCastForce(target, spell); // by the game's rules, a stun or a silence doesn't stop it
    }

    int lastTick_ = 0;
    int count_ = 0;
};

const Register atIntervals = effectType<RandomEffect>(100, [](const EffectRow& row, const Resources::Report& report) {
    return hasNoFault(
        {{row.duration <= 0, "duration <= 0"}, {row.arg[2] == 0 && row.arg[3] == 0 && row.arg[4] == 0, "arg2-4 is 0"}},
        report);
});
}
}
