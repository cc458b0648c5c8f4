#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"

/// Effects that restrain a unit.
namespace logic {
namespace {

/// The target's castings hit random units, allies included.
class Chaos : public Effect
{
    enum { FIRST_EFFECT, SECOND_EFFECT };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_BEFORE_CAST_SELECT_TARGET);
    }

    void apply() override
    {
        target->Interrupt(INTERRUPT_STATE_RESET);
        ++target->is_chaos;
        for (double entry : {args[FIRST_EFFECT], args[SECOND_EFFECT]})
            if (entry != 0)
                addEffectByEntry(entry, target, source, casting, ei->level, this);
    }

    void remove() override { --target->is_chaos; }

    /// Target codes that select units on a random side.
    enum OnRandomSide {
        ONE_TO_THREE = 3191,
        ONE_OR_TWO = 3291,
        TWO_OR_THREE = 3391,
        ONE = 3192,
        TWO = 3292,
        THREE = 3392,
        ONE_IN_FRONT = 3111,
        ONE_IN_BACK = 3113,
        FRONT_ROW = 3317,
        BACK_ROW = 3318,
        COLUMN = 3228,
        ALL = 3998,
        BESIDE_MAIN_TARGET = 3256
    };

    /// Replaces a target code for enemies by one that selects as many units on a random side. Codes that aren't listed
    /// have no replacement: 0, and the row keeps its own.
    static int replacementOf(int code)
    {
        switch (code) {
        case 1104: // the enemy on the same place
        case 1105: // the nearest enemy, in front if possible
        case 1106: // in the facing column, the back one if possible
        case 1150: // with the least hp
        case 1151: // with the most hp
        case 1158: // a woman if possible
        case 1160: // with the most attack
        case 1162: // with the most attack in the front row
        case 1170: // with the least hp in the front row
        case 1171: // with the most hp in the front row
        case 1180: // with the most anger
        case 1190: // at random
            return ONE;
        case 1250: // the last two digits mean the same as above
        case 1251:
        case 1260:
        case 1280:
        case 1290:
            return TWO;
        case 1350:
        case 1351:
        case 1360:
        case 1380:
        case 1390:
            return THREE;
        case 1191:
            return ONE_TO_THREE;
        case 1291:
            return ONE_OR_TWO;
        case 1391:
            return TWO_OR_THREE;
        case 1111:
            return ONE_IN_FRONT;
        case 1113:
            return ONE_IN_BACK;
        case 1311:
            return FRONT_ROW;
        case 1313:
            return BACK_ROW;
        case 1220: // a random column
        case 1224: // the column that faces the unit
            return COLUMN;
        case 1999:
            return ALL;
        case 1256:
            return BESIDE_MAIN_TARGET;
        case SAME_AS_FIRST_ROW:
            return SAME_AS_FIRST_ROW; // hits whom the first row hits now
        default:
            return 0;
        }
    }

    void OnBeforeCastSelectTarget(event::BeforeCastSelectTarget& event) override
    {
        Casting& started = *event.casting;
        const bool isOwnAction = started.ctype == CASTING_TYPE_ROUND || started.ctype == CASTING_TYPE_INSERT;
        // Other castings keep their targets: those before the fight, and most of those that effects start.
        if (started.source != target || !isOwnAction)
            return;
        std::span<std::optional<Units>> rows = started.makeRowLists();
        for (size_t i = 0; i < rows.size(); ++i)
            rows[i] = chooseUnits(started, i, rows);
        started.change_target = TargetChange{CHANGE_TARGET_CHAOS, rows};
    }

    /// The units that an effect row hits now; null when it keeps its own. `chosen` has those of the rows before it.
    std::optional<Units> chooseUnits(const Casting& started, size_t row, std::span<const std::optional<Units>> chosen)
    {
        const auto codeOf = [&](size_t i) { return replacementOf(started.effect_infos[i]->target); };
        const auto hasFoundUnits = [&](size_t i) { return chosen[i] && !chosen[i]->empty(); };
        const int code = codeOf(row);
        if (code == 0)
            return {};
        // Rows with the same code hit the same units. If an earlier one has found nobody, this one looks again.
        for (size_t before = 0; before < row; ++before)
            if (codeOf(before) == code && hasFoundUnits(before))
                return chosen[before];
        // These two depend on the first row, which may have found nobody.
        if (code == SAME_AS_FIRST_ROW)
            return hasFoundUnits(0) ? chosen[0] : std::nullopt; // by the game's rules, it then keeps its own code
        if (code == BESIDE_MAIN_TARGET)
            return hasFoundUnits(0) ? besideMainTarget(chosen[0]->front()) : Units{}; // it then hits nobody
        return battle->Select(code, target);
    }

    /// Two random units of the main target's side, but neither that one nor the confused unit.
    Units besideMainTarget(const Unit* main)
    {
        Units others;
        for (Unit* unit : main->team()->units)
            if (unit && !unit->Died() && unit != main && unit != target)
                others.push_back(unit);
        if (others.size() <= 2)
            return others;
        Unit* first = battle->althm.Sample(others); // takes it out of the list, so the second is another one
        Unit* second = battle->althm.Sample(others);
        return {first, second};
    }
};

const Register chaos = effectType<Chaos>(23, checkLasting);

/// Stuns the target: it can't act.
class Dizziness : public Effect
{
    void apply() override
    {
        target->Interrupt(INTERRUPT_STATE_RESET);
        ++target->is_controlled;
    }
    void remove() override { --target->is_controlled; }
};

const Register stun = effectType<Dizziness>(24, checkLasting);

/// Changes the target's looks. As a small animal it can't act.
class Transformation : public Effect
{
    enum { IS_HELPLESS };

    bool isHelpless() const { return args[IS_HELPLESS] == 1; }

    void apply() override
    {
        if (isHelpless()) {
            target->Interrupt(INTERRUPT_STATE_RESET);
            ++target->is_controlled;
        }
    }
    void remove() override
    {
        if (isHelpless())
            --target->is_controlled;
    }
};

const Register transformation = effectType<Transformation>(25, checkLasting);

/// The target can't cast spells of some classes.
class Silence : public Effect
{
    enum { EFFECT, FIRST_CLASS_FLAG };
    static constexpr int CLASSES[] = {SPELL_CLASS_STRIKE, SPELL_CLASS_AUX, SPELL_CLASS_SKILL, SPELL_CLASS_SUPER};

    void changeSilence(int by)
    {
        for (int spellClass : CLASSES)
            if (isForSpellClass(spellClass, FIRST_CLASS_FLAG))
                target->silences(spellClass) += by;
    }

    void apply() override
    {
        const Casting* current = target->casting_ins; // what the target is casting now, or null
        if (current && isForSpellClass(current->spell->clas, FIRST_CLASS_FLAG))
            target->Interrupt(INTERRUPT_STATE_RESET);
        changeSilence(1);
        if (args[EFFECT] != 0)
            addEffectByEntry(args[EFFECT], target, source, casting, ei->level, this);
    }
    void remove() override { changeSilence(-1); }
};

const Register silence = effectType<Silence>(26, [](const EffectRow& row, const Resources::Report& report) {
    const auto& arg = row.arg;
    return hasNoFault({{row.duration <= 0, "duration <= 0"},
                       {arg[1] != 1 && arg[2] != 1 && arg[3] != 1 && arg[4] != 1, "arg1/2/3/4 no one is 1"}},
                      report);
});

/// Binds source and target together: neither can act, and both may lose hp whenever it would be the source's turn.
class Yoke : public Effect
{
    enum { SHARE_OF_HP = 9, TARGETS_SHARE };

    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_ADD_EFFECT);
        if (args[SHARE_OF_HP] > 0)
            listen(EVENT_BEFORE_ACTION);
    }

    void apply() override
    {
        if (source->hasControlEffect()) // who is under control can't bind anybody
            return end();
        holds_ = true;
        ++source->is_yoke;
        ++source->is_yoke_source;
        ++target->is_yoke;
        target->Interrupt(INTERRUPT_STATE_RESET);
    }

    void remove() override
    {
        if (!holds_)
            return;
        --source->is_yoke;
        --source->is_yoke_source;
        --target->is_yoke;
    }

    void OnAddEffect(event::AddEffect& event) override
    {
        if (event.effect->target == source && event.effect->ei->isControl())
            end();
    }

    void OnBeforeAction(event::BeforeAction& event) override
    {
        if (event.unit != source)
            return;
        const double damage = get(source, UNIT_ATTR_MAX_HP) * args[SHARE_OF_HP];
        const Hit exact{.skip_damage_layer = true}; // no bonus or reduction changes the amount
        source->Damage(damage, source, casting, this, exact);
        target->Damage(damage * args[TARGETS_SHARE], source, casting, this, exact);
    }

    bool holds_ = false;
};

const Register yoke = effectType<Yoke>(55, checkLasting);

/// The target's spells miss, if they can be dodged.
class Blind : public Effect
{
    void apply() override { ++target->is_blind; }
    void remove() override { --target->is_blind; }
};

const Register blind = effectType<Blind>(88, checkLasting);

/// The target leaves the board: it can't act, and nobody can select it.
class Exile : public Effect
{
    void Listen() override
    {
        Effect::Listen();
        listen(EVENT_DIED);
    }

    void apply() override
    {
        holds_ = target->team()->exile(target);
        ++target->is_exile;
        target->Interrupt(INTERRUPT_STATE_RESET);
    }

    void OnDied(event::Died& event) override
    {
        if (holds_ && event.unit == target)
            end();
    }

    void remove() override
    {
        if (holds_)
            target->team()->returnFromExile(target);
        holds_ = false;
        --target->is_exile;
        // Formation auras have missed the unit while it was away. If another exile still holds it, it just gets them
        // early.
        constexpr int IS_BACK = 0;
        battle->Track(event::Exile{.unit = target, .in_or_out = IS_BACK});
    }

    bool holds_ = false; // false for a second exile of the same unit
};

const Register exile = effectType<Exile>(92, checkLasting);
}
}
