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
    static constexpr int BESIDE_MAIN_TARGET = 3256;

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

    /// The target code that replaces a row's own: it selects as many units in the same area, but on a random side. 0
    /// when the row keeps its own: by the game's rules, all codes do that aren't listed. The first digit is the side
    /// (1: enemies, 3: a random one), the second the number of units (9: all), and the others say how they are chosen.
    static int replacementOf(int code)
    {
        switch (code) {
        case 1104:
        case 1105:
        case 1106:
        case 1190:
        case 1150:
        case 1151:
        case 1160:
        case 1162:
        case 1170:
        case 1171:
        case 1180:
        case 1158:
            return 3192; // one unit
        case 1290:
        case 1250:
        case 1251:
        case 1260:
        case 1280:
            return 3292; // two
        case 1390:
        case 1350:
        case 1351:
        case 1360:
        case 1380:
            return 3392; // three
        case 1224:
        case 1220:
            return 3228; // a column
        case 1111:
            return 3111; // one unit in front
        case 1113:
            return 3113; // one in the back
        case 1311:
            return 3317; // the front row
        case 1313:
            return 3318; // the back row
        case 1999:
            return 3998; // all
        case 1191:
            return 3191; // one to three
        case 1291:
            return 3291; // one or two
        case 1391:
            return 3391; // two or three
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
        const auto rows = started.rowLists();
        for (size_t i = 0; i < rows.size(); ++i)
            rows[i] = chooseUnits(started, i, rows);
        started.change_target = TargetChange{CHANGE_TARGET_CHAOS, rows};
    }

    /// The units that an effect row hits now; null when it keeps its own. `chosen` has those of the rows before it.
    std::optional<Units> chooseUnits(const Casting& started, size_t row, std::span<const std::optional<Units>> chosen)
    {
        const auto codeOf = [&](size_t i) { return replacementOf(started.effect_infos[i]->target); };
        const int code = codeOf(row);
        if (code == 0)
            return {};
        for (size_t before = 0; before < row; ++before) // rows with the same code hit the same units
            if (codeOf(before) == code && chosen[before] && !chosen[before]->empty())
                return chosen[before];
        if (code == SAME_AS_FIRST_ROW)
            return chosen[0] && !chosen[0]->empty() ? chosen[0] : std::nullopt;
        return code == BESIDE_MAIN_TARGET ? besideFirstOf(chosen[0]) : battle->Select(code, target);
    }

    /// Two random units of the side that the first row has hit, but neither its main target nor the confused unit.
    Units besideFirstOf(const std::optional<Units>& firstRow)
    {
        if (!firstRow || firstRow->empty())
            return {};
        const Unit* main = firstRow->front();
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
    enum { EFFECT, FLAGS };
    static constexpr int CLASSES[] = {SPELL_CLASS_STRIKE, SPELL_CLASS_AUX, SPELL_CLASS_SKILL, SPELL_CLASS_SUPER};

    void changeSilence(int by)
    {
        for (int spellClass : CLASSES)
            if (isForClass(spellClass, FLAGS))
                target->silences(spellClass) += by;
    }

    void apply() override
    {
        if (target->casting_ins && isForClass(target->casting_ins->spell->clas, FLAGS))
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
